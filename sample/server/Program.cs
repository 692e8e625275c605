namespace SampleServer;

/// <summary>Runs the sample's servers on free loopback ports, says which, and ends with its standard input.</summary>
public static class Program
{
    public static void Main()
    {
        using GameServer game = new();
        Console.WriteLine($"game {game.Port}");
        while (Console.ReadLine() is not null) { }
    }
}
