namespace SampleServer;

/// <summary>Runs the sample's servers on loopback ports, says which, and ends with its standard input.</summary>
public static class Program
{
    private const string Usage = "usage: SampleServer [CONTENT [PORT]]   CONTENT is what ./pack --publish wrote; without PORT the content server takes a free one";

    public static int Main(string[] args)
    {
        int port = 0;
        if (args.Length > 2 || (args.Length > 0 && !Directory.Exists(args[0])) || (args.Length > 1 && !int.TryParse(args[1], out port)))
        {
            Console.Error.WriteLine(Usage);
            return 2;
        }
        using GameServer game = new();
        Console.WriteLine($"game {game.Port}");
        using ContentServer? content = args.Length > 0 ? new(args[0], port) : null;
        if (content is not null) Console.WriteLine($"content {content.Port}");
        while (Console.ReadLine() is not null) { }
        return 0;
    }
}
