using System.Globalization;
using System.Text;
using System.Text.RegularExpressions;
using LuaRuntime;

namespace Packer;

/// <summary>Finds syntax errors by compiling scripts with the program's own interpreter. Nothing is run.</summary>
internal static partial class ScriptSyntax
{
    /// <param name="scripts">Path below the script folder, and the file.</param>
    public static List<SourceError> Check(List<(string Path, string File)> scripts)
    {
        List<SourceError> errors = [];
        if (scripts.Count == 0)
            return errors;
        nint state = Interpreter.NewState();
        // A 64-bit literal loads LuaJIT's ffi library, which is freed too early unless the table of modules holds it.
        Interpreter.OpenLibraries(state);
        try
        {
            foreach (var (path, file) in scripts)
            {
                if (!Interpreter.Load(state, File.ReadAllBytes(file), "=script"))
                    errors.Add(Error("scripts/" + path, Encoding.UTF8.GetString(Interpreter.Bytes(state, -1))));
                Interpreter.SetTop(state, 0);
            }
        }
        finally
        {
            Interpreter.Close(state);
        }
        return errors;
    }

    private static SourceError Error(string path, string message) =>
        Place().Match(message) is { Success: true } place
            ? new(path, int.Parse(place.Groups[1].Value, CultureInfo.InvariantCulture), message[place.Length..])
            : new(path, 0, message);

    [GeneratedRegex(@"^script:(\d+): ")]
    private static partial Regex Place();
}
