using Packer;

namespace Pack;

/// <summary>The command that packs a folder of content sources, checked against the classes of the client.</summary>
internal static class Program
{
    private const string Usage = """
        usage: pack SOURCE OUT [--base DIR] [--publish VERSION [--package DIR]]
          SOURCE      content sources: scripts/, files/, and everything else as packaged resources
          OUT         where the packaged content goes; OUT.cache keeps compiled sources for the next run
          --base DIR  sources that SOURCE is laid over; of several, each lies over those before it
          --publish VERSION  OUT is what a content server serves: adds what SOURCE brings to a program that has the
                      sources below. 1.0.0.2 is the second update for the package 1.0.0, 1.0.0.0 means no update
          --package DIR  with --publish: players have these sources over those below, in place of SOURCE
        """;

    private static int Main(string[] args)
    {
        List<string> folders = [];
        List<string> below = [];
        string? publish = null;
        string? package = null;
        for (int i = 0; i < args.Length; i++)
            if (args[i] == "--base" && i + 1 < args.Length)
                below.Add(args[++i]);
            else if (args[i] == "--publish" && i + 1 < args.Length)
                publish = args[++i];
            else if (args[i] == "--package" && i + 1 < args.Length)
                package = args[++i];
            else if (args[i].StartsWith('-'))
                return Fail($"{args[i]} is no option, or lacks its value");
            else
                folders.Add(args[i]);
        if (folders.Count != 2)
            return Fail("SOURCE and OUT are needed");
        string[] sources = [.. below, folders[0]];
        string[] installed = package is null ? [.. below] : [.. below, package];
        if (Array.Find([.. sources, .. installed], folder => !Directory.Exists(folder)) is { } missing)
            return Fail($"There is no folder {missing}");

        System.Reflection.Assembly.Load("Client"); // content names its classes
        // The cache is kept outside OUT, because everything in OUT is shipped or served.
        string cache = Path.TrimEndingDirectorySeparator(Path.GetFullPath(folders[1])) + ".cache";
        IReadOnlyList<SourceError> errors;
        try
        {
            _ = new GameConfiguration(sources); // throws if a line is wrong: the game could not read on to its key
            errors = publish is null
                ? ContentPacker.Pack(sources, folders[1], cache, BundleMap.Write, Console.Error.WriteLine)
                : Publisher.Publish(installed, sources, folders[1], publish, cache, Console.Error.WriteLine);
        }
        catch (ArgumentException wrong)
        {
            return Fail(wrong.Message);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException or FormatException)
        {
            Console.Error.WriteLine(error.Message);
            return 1;
        }
        foreach (SourceError error in errors)
            Console.Error.WriteLine(error);
        if (publish is not null && package is null && errors.Any(error => error.File == GameConfiguration.Source))
            Console.Error.WriteLine(
                $"This was compared with {below.LastOrDefault("nothing")}. If players have more, name the sources that you shipped with --package."
            );
        return errors.Count == 0 ? 0 : 1;
    }

    private static int Fail(string why)
    {
        Console.Error.WriteLine(why);
        Console.Error.WriteLine(Usage);
        return 2;
    }
}
