/*
 * Translates Roslyn type symbols into the type names of Lua annotations. Of deals with nullability
 * and leaves the rest to Bare, which looks for a known name and then goes by the kind of type.
 * Arrays, lists, dictionaries, delegates and plain structures lead back to Of for their parts. The
 * isInput flag tells which way a value travels, since scripts may hand over looser types than they
 * receive.
 */
using Generator;
using Microsoft.CodeAnalysis;

namespace ApiReference;

/// <summary>Names C# types as annotations do.</summary>
internal sealed class LuaTypes(ApiWriter api)
{
    /// <summary>
    /// Keyed by the full display name, and consulted after the classes of the API, whose own paths
    /// take precedence.
    /// </summary>
    private static readonly Dictionary<string, string> Converted = new()
    {
        ["Stage.Vector2"] = "Vector2",
        ["Stage.Vector3"] = "Vector3",
        ["Stage.Vector4"] = "Vector4",
        ["Stage.Quaternion"] = "Quaternion",
        ["Stage.Color"] = "Color",
        ["Stage.StageObject"] = "Stage.StageObject",
        ["Stage.Routine"] = "Stage.Routine",
        ["LuaRuntime.LuaTable"] = "table",
        ["LuaRuntime.LuaFunction"] = "function",
        ["LuaRuntime.LuaByteBuffer"] = "string",
        ["System.Type"] = "table",
    };

    /// <summary>
    /// The remaining Lua keywords, such as "for" and "while", are reserved in C# too, so parameters
    /// are hardly named after them.
    /// </summary>
    private static readonly HashSet<string> Keywords =
    [
        .. "and elseif end function local nil not or repeat then until".Split(' '),
    ];

    /// <summary>
    /// The default comparer ignores nullable annotations, so a type is found whether or not it is
    /// marked as nullable.
    /// </summary>
    private readonly Dictionary<ISymbol, string> paths = api.Classes.ToDictionary(
        found => (ISymbol)found.Class.Type,
        found => Join(found.Module, api.Types.Script(found.Class.Type)),
        SymbolEqualityComparer.Default
    );

    public static string Join(string module, string name) => module == "" ? name : module + "." + name;

    /// <summary>
    /// A parameter called "end" becomes "end_", because Lua could not parse the bare keyword as a
    /// name.
    /// </summary>
    public static string NameOf(IParameterSymbol parameter) =>
        parameter.IsParams ? "..."
        : Keywords.Contains(parameter.Name) ? parameter.Name + "_"
        : parameter.Name;

    public string PathOf(string module, INamedTypeSymbol type) => Join(module, api.Types.Script(type));

    public bool IsClass(string path) => paths.ContainsValue(path);

    /// <summary>A module that is named after a class belongs to the module of that class.</summary>
    public string Outermost(string module) =>
        IsClass(module) ? Outermost(module[..Math.Max(0, module.LastIndexOf('.'))]) : module;

    /// <param name="isInput">True if scripts hand the value over. A plain table then serves as a collection.</param>
    public string Of(ITypeSymbol type, bool isInput = false)
    {
        // A nullable value type is a generic structure around its value, so it is unwrapped here:
        // int? gives "integer?".
        if (type is INamedTypeSymbol { Name: nameof(Nullable), TypeArguments: [var value] })
            return Of(value, isInput) + "?";
        string name = Bare(type.WithNullableAnnotation(NullableAnnotation.NotAnnotated), isInput);
        // "any" already includes nil, so it gets no question mark.
        if (type.NullableAnnotation != NullableAnnotation.Annotated || name == "any")
            return name;
        // Without the brackets, the question mark would belong to the function's return type
        // instead of the function.
        return name.StartsWith("fun(") ? $"({name})?" : name + "?";
    }

    /// <summary>Lists the values of an enumeration that has no table in scripts. Other types give "".</summary>
    public string Values(ITypeSymbol type) =>
        type.TypeKind != TypeKind.Enum || paths.ContainsKey(type)
            ? ""
            : $"({string.Join(", ", Constants(type).Select(value => $"{value.ConstantValue} {value.Name}"))})";

    public static IEnumerable<IFieldSymbol> Constants(ITypeSymbol enumeration) =>
        enumeration.GetMembers().OfType<IFieldSymbol>().Where(field => field.HasConstantValue);

    private string Bare(ITypeSymbol type, bool isInput)
    {
        // This must come before the switch, which would otherwise describe a structure such as a
        // vector by its fields or call it userdata.
        if (paths.TryGetValue(type, out string? path) || Converted.TryGetValue(type.ToDisplayString(), out path))
            return path;
        // The first match wins, so special cases stand above general ones: byte arrays above
        // arrays, delegates and lists above classes. A class that is not known takes the name of
        // its base class, and so on upwards. The climb stops below System.Object, so a class
        // without a known ancestor ends as "userdata".
        return type switch
        {
            { SpecialType: SpecialType.System_Object } => "any",
            { SpecialType: SpecialType.System_Boolean } => "boolean",
            { SpecialType: SpecialType.System_String } => "string",
            { SpecialType: SpecialType.System_Single or SpecialType.System_Double } => "number",
            { SpecialType: >= SpecialType.System_Char and <= SpecialType.System_UInt64 } => "integer",
            { TypeKind: TypeKind.Enum } => isInput ? "integer" : "System.Enum",
            IArrayTypeSymbol { ElementType.SpecialType: SpecialType.System_Byte } when isInput => "string|System.Array",
            IArrayTypeSymbol array => Collection("System.Array", array.ElementType, isInput),
            INamedTypeSymbol { DelegateInvokeMethod: { } signature } => Function(signature),
            INamedTypeSymbol { Name: "Dictionary", TypeArguments: [var key, var value] } => isInput
                ? $"table<{Of(key)}, {Of(value)}>"
                : "System.Collections.Dictionary",
            INamedTypeSymbol { TypeArguments: [var item] } when IsSequence(type) => Collection(
                "System.Collections.List",
                item,
                isInput
            ),
            { IsReferenceType: true, BaseType: { SpecialType: SpecialType.None } parent } => Bare(parent, isInput),
            INamedTypeSymbol { IsValueType: true } record when FieldsOf(record) is [_, ..] fields =>
                $"{{ {string.Join(", ", fields.Select(f => $"{f.Name}: {Of(f.Type, isInput)}"))} }}",
            _ => "userdata",
        };
    }

    /// <summary>The fields of a structure that is a table in scripts, because it has no others. Else none.</summary>
    private static IFieldSymbol[] FieldsOf(INamedTypeSymbol structure)
    {
        // One instance field that is not public is enough to give none, and Bare then falls
        // through to "userdata". Static fields do not count.
        IFieldSymbol[] all = [.. structure.GetMembers().OfType<IFieldSymbol>().Where(field => !field.IsStatic)];
        return all.All(field => field.DeclaredAccessibility == Accessibility.Public) ? all : [];
    }

    private static bool IsSequence(ITypeSymbol type) =>
        type.AllInterfaces.Any(face => face.SpecialType == SpecialType.System_Collections_IEnumerable);

    private string Collection(string name, ITypeSymbol item, bool isInput)
    {
        // The items' own nullable mark is dropped, so an array of string? reads like an array of
        // string.
        string items = Of(item.WithNullableAnnotation(NullableAnnotation.NotAnnotated), isInput);
        // For int[], input gives "integer[]|System.Array" and output gives
        // "System.Array|table<integer, integer>".
        return isInput ? $"{items}[]|{name}" : $"{name}|table<integer, {items}>";
    }

    /// <summary>
    /// The direction turns round inside a callback: the script receives the arguments and hands
    /// over the result, so just the return type counts as input. A delegate that takes an int named
    /// "end" and returns a bool gives "fun(end_: integer): boolean".
    /// </summary>
    public string Function(IMethodSymbol signature) =>
        $"fun({string.Join(", ", signature.Parameters.Select(p => $"{NameOf(p)}: {Of(p.Type)}"))})"
        + (signature.ReturnsVoid ? "" : ": " + Of(signature.ReturnType, isInput: true));
}
