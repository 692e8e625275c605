using System.Collections.Generic;
using System.Linq;
using System.Text.RegularExpressions;
using Microsoft.CodeAnalysis;

namespace Generator;

/// <summary>
/// Finds types by the names that the registry uses, and gives types the names that scripts and generated code use.
/// </summary>
internal sealed class TypeFinder(Compilation compilation, IReadOnlyDictionary<string, string> renamed)
{
    private static readonly Dictionary<string, SpecialType> Keywords = new()
    {
        ["int"] = SpecialType.System_Int32,
        ["uint"] = SpecialType.System_UInt32,
        ["long"] = SpecialType.System_Int64,
        ["ulong"] = SpecialType.System_UInt64,
        ["float"] = SpecialType.System_Single,
        ["double"] = SpecialType.System_Double,
        ["bool"] = SpecialType.System_Boolean,
        ["string"] = SpecialType.System_String,
        ["object"] = SpecialType.System_Object,
        ["char"] = SpecialType.System_Char,
    };

    private static readonly SymbolDisplayFormat FullName =
        SymbolDisplayFormat.FullyQualifiedFormat.WithGlobalNamespaceStyle(SymbolDisplayGlobalNamespaceStyle.Omitted);

    private readonly Dictionary<ITypeSymbol, string> codeNames = new(SymbolEqualityComparer.Default);

    /// <summary>
    /// Finds a public type, first in the given namespace or class and then globally. Returns null if it does not exist
    /// yet.
    /// </summary>
    public ITypeSymbol? Find(string name, string place)
    {
        if (name.EndsWith("[]"))
            return Find(name.Substring(0, name.Length - 2), place) is { } element
                ? compilation.CreateArrayTypeSymbol(element)
                : null;
        if (Keywords.TryGetValue(name, out SpecialType special))
            return compilation.GetSpecialType(special);
        int open = name.IndexOf('<');
        ITypeSymbol?[] arguments =
            open < 0
                ? []
                : Split(name.Substring(open + 1, name.Length - open - 2)).Select(a => Find(a, place)).ToArray();
        if (arguments.Any(a => a is null))
            return null;
        string path = open < 0 ? name : name.Substring(0, open);
        INamedTypeSymbol? found =
            (place == "" ? null : Walk(place + "." + path, arguments.Length))
            ?? Walk(path, arguments.Length)
            ?? Walk("Stage." + path, arguments.Length);
        return found is null || arguments.Length == 0 ? found : found.Construct(arguments!);
    }

    private INamedTypeSymbol? Walk(string path, int arity)
    {
        INamespaceOrTypeSymbol at = compilation.GlobalNamespace;
        string[] parts = path.Split('.');
        for (int i = 0; i < parts.Length; i++)
        {
            int wanted = i == parts.Length - 1 ? arity : 0;
            INamespaceOrTypeSymbol? next = at.GetTypeMembers(parts[i], wanted)
                .FirstOrDefault(t => t.DeclaredAccessibility == Accessibility.Public);
            if (next is null && at is INamespaceSymbol space)
                next = space.GetNamespaceMembers().FirstOrDefault(n => n.Name == parts[i]);
            if (next is null)
                return null;
            at = next;
        }
        return at as INamedTypeSymbol;
    }

    private static IEnumerable<string> Split(string arguments)
    {
        int depth = 0;
        int start = 0;
        for (int i = 0; i <= arguments.Length; i++)
        {
            if (i == arguments.Length || arguments[i] == ',' && depth == 0)
            {
                yield return arguments.Substring(start, i - start).Trim();
                start = i + 1;
            }
            else if (arguments[i] == '<')
                depth++;
            else if (arguments[i] == '>')
                depth--;
        }
    }

    /// <summary>The name to write in generated code.</summary>
    public string Code(ITypeSymbol type)
    {
        if (!codeNames.TryGetValue(type, out string? name))
            codeNames[type] = name = type.ToDisplayString(SymbolDisplayFormat.FullyQualifiedFormat);
        return name;
    }

    /// <summary>The type's name in error messages to scripts.</summary>
    public string Message(ITypeSymbol type)
    {
        string name = type.ToDisplayString(FullName).Replace(", ", ",");
        foreach (var (ours, theirs) in renamed.Select(pair => (pair.Key, pair.Value)))
            if (name.Contains(ours))
                name = Regex.Replace(name, $@"\b{ours}\b", theirs);
        return name;
    }

    /// <summary>The name under which a type is registered: generic ones carry their arguments, "List_int".</summary>
    public string Script(INamedTypeSymbol type) =>
        string.Join(
            "_",
            type.TypeArguments.Select(Argument)
                .Prepend(renamed.TryGetValue(type.Name, out string? name) ? name : type.Name)
        );

    private string Argument(ITypeSymbol type) =>
        type switch
        {
            IArrayTypeSymbol array => Argument(array.ElementType) + "s",
            { SpecialType: not SpecialType.None } => type.ToDisplayString(),
            // The platform's own types go by their bare names.
            _ when type.ContainingAssembly.Name == "Stage" => type.ContainingType is null
                ? type.Name
                : type.ContainingType.Name + "_" + type.Name,
            _ => Identifier(type),
        };

    /// <summary>The full name as a C# identifier.</summary>
    public string Identifier(ITypeSymbol type) =>
        Regex.Replace(Message(type).Replace("[]", "s").Replace(">", ""), "[.<,]", "_");

    public static bool Same(ISymbol a, ISymbol b) => SymbolEqualityComparer.Default.Equals(a, b);

    /// <summary>Whether values of the type can be boxed, as everything that scripts receive must be.</summary>
    public static bool Usable(ITypeSymbol type) =>
        type
            is {
                IsRefLikeType: false,
                TypeKind: not (TypeKind.Pointer or TypeKind.FunctionPointer or TypeKind.TypeParameter)
            };

    public static bool Fits(ITypeSymbol value, ITypeSymbol wanted)
    {
        if (wanted.TypeKind == TypeKind.Interface)
            return value.AllInterfaces.Contains(wanted, SymbolEqualityComparer.Default);
        for (ITypeSymbol? at = value; at is not null; at = at.BaseType)
            if (Same(at, wanted))
                return true;
        return false;
    }
}
