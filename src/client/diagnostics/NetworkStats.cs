/// <summary>Counts the messages of the game connection.</summary>
public static class NetworkStats
{
    public static void SendPackage(object message) { }

    public static void ReceivePackage(object message) { }
}
