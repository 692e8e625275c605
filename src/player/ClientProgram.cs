using Stage;

namespace Player;

/// <summary>The one place where client, script API and phone are put together. The program and the tests start here.</summary>
public static class ClientProgram
{
    public static void Start(StageHost host) { }
}
