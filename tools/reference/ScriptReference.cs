using Generator;
using LuaRuntime;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.CSharp;

namespace ApiReference;

/// <summary>
/// Describes the script API in Lua annotations. The members are those that the wrapper generator finds, so the
/// reference cannot differ from the program.
/// </summary>
public static class ScriptReference
{
    /// <summary>Returns the text of each file by its name.</summary>
    public static Dictionary<string, string> Write()
    {
        ApiWriter api = new(RegistryFile.Parse(Resource("registry.txt")), Assemblies());
        DocComments docs = new("Stage", "Client");
        LuaTypes types = new(api);
        Dictionary<string, ModuleFile> modules = [];
        ModuleFile FileOf(string module) =>
            modules.TryGetValue(types.Outermost(module), out ModuleFile? file)
                ? file
                : modules[types.Outermost(module)] = new(types, docs);

        foreach (var (module, wrapped) in api.Classes)
            FileOf(module).AddClass(module, wrapped);
        foreach (var (module, callback) in api.Callbacks)
            FileOf(module).AddCallback(module, callback);

        Dictionary<string, string> files = modules.ToDictionary(
            pair => (pair.Key == "" ? "Globals" : pair.Key) + ".lua",
            pair => pair.Value.ToString()
        );
        files["Runtime.lua"] = ModuleFile.Head + DescribeRuntime();
        return files;
    }

    private static Compilation Assemblies()
    {
        string[] paths = ((string)AppContext.GetData("TRUSTED_PLATFORM_ASSEMBLIES")!).Split(Path.PathSeparator);
        return CSharpCompilation.Create(
            "Reference",
            references: paths
                .Where(path => Path.GetFileName(path).Split('.')[0] is "System" or "Stage" or "Client")
                .Select(path => MetadataReference.CreateFromFile(path))
        );
    }

    /// <summary>
    /// The base classes and the boot scripts have no generated wrappers, so a running state is asked.
    /// </summary>
    private static string DescribeRuntime()
    {
        using LuaState state = new();
        foreach (
            string name in typeof(ScriptReference)
                .Assembly.GetManifestResourceNames()
                .Where(name => name.EndsWith(".lua"))
        )
            state["source of " + Path.GetFileNameWithoutExtension(name)] = Resource(name);
        return state.DoString<string>(Resource("DescribeRuntime.lua"), "DescribeRuntime")!;
    }

    private static string Resource(string name)
    {
        using StreamReader reader = new(typeof(ScriptReference).Assembly.GetManifestResourceStream(name)!);
        return reader.ReadToEnd();
    }
}
