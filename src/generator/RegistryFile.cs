using System;
using System.Collections.Generic;
using System.Linq;

namespace Generator;

/// <summary>Parses the registry of the script API. The file's own header explains the notation.</summary>
internal sealed class RegistryFile
{
    public readonly List<Module> Modules = [];
    public readonly List<string> Shortcuts = [];
    public readonly HashSet<string> Baseless = [];

    /// <summary>Types that scripts know by another simple name.</summary>
    public readonly Dictionary<string, string> Renamed = [];

    internal sealed class Module(string path, bool lazy)
    {
        /// <summary>Empty for the global table.</summary>
        public readonly string Path = path;
        public readonly bool Lazy = lazy;
        public readonly List<Entry> Classes = [];
        public readonly List<Entry> Callbacks = [];
    }

    /// <summary>A class or a callback type.</summary>
    internal sealed class Entry(Module module, Name type, bool everything)
    {
        public readonly Module Module = module;
        public readonly Name Type = type;
        public readonly bool Everything = everything;
        public int Number;

        /// <summary>Each member's name, with the letter that begins its line.</summary>
        public readonly List<(char Kind, Name Name)> Members = [];
    }

    /// <summary>
    /// "Name", "CSharp=Script", and after either how many arguments are taken: "/3", or "/3+" for three and more.
    /// </summary>
    internal readonly struct Name
    {
        public readonly string CSharp;
        public readonly string Script;
        public readonly int Least;
        public readonly int Most = int.MaxValue;

        public Name(string text)
        {
            string[] counted = text.Split('/');
            string[] named = counted[0].Split('=');
            CSharp = named[0];
            Script = named[named.Length - 1];
            if (counted.Length == 1)
                return;
            Least = int.Parse(counted[1].TrimEnd('+'));
            if (!counted[1].EndsWith("+"))
                Most = Least;
        }
    }

    public static RegistryFile Parse(string text)
    {
        RegistryFile file = new();
        Module? module = null;
        Entry? entry = null;
        char kind = ' ';
        foreach (string line in text.Split('\n'))
        {
            string[] words = line.Split(new[] { ' ', '\r', '\t' }, StringSplitOptions.RemoveEmptyEntries);
            if (words.Length == 0 || words[0][0] == '#')
                continue;
            switch (words[0])
            {
                case "shortcuts":
                    file.Shortcuts.AddRange(words.Skip(1));
                    break;
                case "baseless":
                    file.Baseless.UnionWith(words.Skip(1));
                    break;
                case "renamed":
                    foreach (Name name in words.Skip(1).Select(w => new Name(w)))
                        file.Renamed[name.CSharp] = name.Script;
                    break;
                case "module" or "lazy":
                    file.Modules.Add(module = new(words[1] == "(global)" ? "" : words[1], words[0] == "lazy"));
                    break;
                case "class":
                    module!.Classes.Add(entry = new(module, new(words[1]), words[words.Length - 1] == "*"));
                    break;
                case "callback":
                    module!.Callbacks.Add(
                        new(module, new(string.Join(" ", words.Skip(2))), false) { Number = int.Parse(words[1]) }
                    );
                    break;
                default:
                    int first = words[0].Length == 1 ? 1 : 0;
                    if (first == 1)
                        kind = words[0][0];
                    foreach (string word in words.Skip(first))
                        entry!.Members.Add((kind, new(word)));
                    break;
            }
        }
        return file;
    }
}
