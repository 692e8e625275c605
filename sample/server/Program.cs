/*
 * Checks the arguments, starts the content and game servers and reports their ports in one line,
 * then stays alive until its input ends; unfit arguments or a missing folder give the usage text
 * and exit code 2.
 */
namespace SampleServer;

/// <summary>
/// Runs the sample's servers on loopback ports, prints the ports, and exits when its standard input closes.
/// </summary>
public static class Program
{
    private const string Usage = """
        usage: SampleServer CONTENT [CONTENT_PORT GAME_PORT]
          CONTENT is what ./pack --publish wrote. Without ports the servers take free ones.
        """;

    public static int Main(string[] args)
    {
        ushort contentPort = 0;
        ushort gamePort = 0;
        bool fits =
            args.Length == 1
            || args.Length == 3 && ushort.TryParse(args[1], out contentPort) && ushort.TryParse(args[2], out gamePort);
        if (!fits || !Directory.Exists(args[0]))
        {
            Console.Error.WriteLine(Usage);
            return 2;
        }
        using PacedContentServer content = new(args[0], contentPort);
        using GameServer game = new(gamePort);
        _ = game.Live();
        Console.WriteLine($"content {content.Port} game {game.Port}");
        // Blocks until ReadLine returns null at the end of input. Returning then disposes the game
        // server before the content server.
        while (Console.ReadLine() is not null) { }
        return 0;
    }
}
