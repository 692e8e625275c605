/*
 * Builds the Lua annotation text of one module in a single buffer that starts with a fixed head.
 * AddClass and AddCallback are the entry points: each declares the enclosing module tables, then
 * writes the doc comment, the annotations and empty Lua stubs. After the head, all text goes
 * through Line, which drops empty parts, so helpers return "" when there is nothing to say. Text
 * is only appended, so the order of calls is the order in the output, and ToString gives what has
 * been written so far.
 */
using System.Globalization;
using System.Text;
using Generator;
using Microsoft.CodeAnalysis;

namespace ApiReference;

/// <summary>The annotations of one module of the script API.</summary>
internal sealed class ModuleFile(LuaTypes types, DocComments docs)
{
    public const string Head = "---@meta\n-- Written by ./reference. Arrays and lists from the client count from 0.\n";

    private readonly StringBuilder text = new(Head);
    /// <summary>
    /// Modules whose tables are already written. The empty name is there from the start, which ends
    /// the recursion in Declare and keeps a table from being written for the global scope.
    /// </summary>
    private readonly HashSet<string> declared = [""];

    public void AddClass(string module, WrapperClass wrapped)
    {
        INamedTypeSymbol type = wrapped.Type;
        string path = types.PathOf(module, type);
        Declare(module);
        Line();
        Comment(docs.Summary(type));
        if (type.TypeKind == TypeKind.Enum)
        {
            AddEnumeration(path, type);
            return;
        }
        // A missing base, or one the compiler treats as special such as object, falls back to
        // System.Object.
        string parent = wrapped.Base is { SpecialType: SpecialType.None } found ? types.Of(found) : "System.Object";
        Line("---@class", path, type.IsStatic ? "" : ": " + parent);
        foreach (var (name, member, valueType, isWritable) in wrapped.Variables)
            Line(
                "---@field",
                name,
                member is IPropertySymbol { IsIndexer: true, Parameters: [var key] }
                    ? $"table<{types.Of(key.Type)}, {types.Of(valueType)}>"
                    : types.Of(valueType, isInput: valueType.TypeKind == TypeKind.Enum && isWritable),
                Remarks(member, isWritable, type),
                docs.Summary(member),
                types.Values(valueType)
            );
        Line(path, "= {}");
        foreach (var (name, overloads) in wrapped.Functions)
        foreach (Overload overload in overloads)
            AddFunction(path, name, overload);
    }

    public void AddCallback(string module, INamedTypeSymbol type)
    {
        string callback = types.Function(type.DelegateInvokeMethod!);
        Declare(module);
        Line();
        Comment(docs.Summary(type));
        Line("---@param f function");
        Line("---@param self? table Passed to f before the other arguments.");
        Line("---@return", callback);
        Line($"function {types.PathOf(module, type)}(f, self) end");
    }

    public override string ToString() => text.ToString();

    private void AddEnumeration(string path, INamedTypeSymbol type)
    {
        Line("---@class", path, ": System.Enum");
        foreach (IFieldSymbol value in LuaTypes.Constants(type))
            Line("---@field", value.Name, path, $"({value.ConstantValue})", docs.Summary(value));
        Line("---@field IntToEnum fun(value: integer):", path);
        Line(path, "= {}");
    }

    private void AddFunction(string path, string name, Overload overload)
    {
        IMethodSymbol method = overload.Method;
        Line();
        Comment(docs.Summary(method));
        // Counting starts at Offset, so an implicit self counts towards Least. With Offset 1 and
        // Least 2, the first parameter is at position 2 and required, the second at 3 and
        // optional.
        int position = overload.Offset;
        foreach (IParameterSymbol parameter in overload.Arguments)
            AddParameter(parameter, isOptional: ++position > overload.Least && !parameter.IsParams);
        // Constructors count as returning void, so they must be tested first or they would get no
        // result line.
        if (method.MethodKind == MethodKind.Constructor)
            Line("---@return", path);
        else if (!method.ReturnsVoid)
            Line("---@return", ResultOf(method), docs.Returns(method) is [_, ..] told ? "# " + told : "");
        // These parameters are further results, listed after the method's own in argument order.
        foreach (IParameterSymbol parameter in overload.Arguments.Where(Overload.ComesBack))
            Line("---@return", types.Of(parameter.Type), LuaTypes.NameOf(parameter));
        string names = string.Join(", ", overload.Arguments.Select(LuaTypes.NameOf));
        // The colon form supplies self implicitly, so self is not among the names.
        Line($"function {path}{(overload.Offset == 1 ? ':' : '.')}{name}({names}) end");
    }

    /// <summary>A function that is given a class returns an object of that class.</summary>
    private string ResultOf(IMethodSymbol method) =>
        method.ReturnType.Name is "Component" or "StageObject" && method.Parameters.Any(IsClass)
            ? "T"
            : types.Of(method.ReturnType);

    private static bool IsClass(IParameterSymbol parameter) => parameter.Type.Name == nameof(Type);

    private void AddParameter(IParameterSymbol parameter, bool isOptional)
    {
        // Arguments of a params array are passed one by one, so the element type is described.
        ITypeSymbol type = parameter is { IsParams: true, Type: IArrayTypeSymbol rest }
            ? rest.ElementType
            : parameter.Type;
        string name = LuaTypes.NameOf(parameter) + (isOptional ? "?" : "");
        if (parameter.RefKind == RefKind.Out)
            Line("---@param", name, "any A placeholder.");
        else if (IsClass(parameter))
            Line("---@generic T\n---@param", name, "T A class, such as Stage.Light.");
        else
            Line(
                "---@param",
                name,
                types.Of(type, isInput: true),
                docs.Of(parameter),
                types.Values(type),
                Default(parameter)
            );
    }

    /// <summary>
    /// An enum default arrives as its underlying number. The invariant culture keeps a decimal
    /// point, as in "Default 0.5.", and a null default adds no text.
    /// </summary>
    private static string Default(IParameterSymbol parameter) =>
        !parameter.HasExplicitDefaultValue
            ? ""
            : parameter.ExplicitDefaultValue switch
            {
                null => "",
                bool flag => flag ? "Default true." : "Default false.",
                string words => $"Default \"{words}\".",
                var number => string.Create(CultureInfo.InvariantCulture, $"Default {number}."),
            };

    private static string Remarks(ISymbol member, bool isWritable, INamedTypeSymbol owner)
    {
        string?[] remarks =
        [
            member.IsStatic && !owner.IsStatic ? "static" : null,
            member is IEventSymbol ? "event: assign itself + a function, or - it" : null,
            isWritable ? null : "read-only",
        ];
        // Nulls are dropped before joining, so a static read-only member of a non-static class
        // gives "(static, read-only)" and an unremarkable one gives "".
        return string.Join(", ", remarks.OfType<string>()) is [_, ..] all ? $"({all})" : "";
    }

    /// <summary>Declares a module's table and those around it. A class declares its own.</summary>
    private void Declare(string module)
    {
        // Add returns false for a repeated name, so each table is written once. Outer tables come
        // first because Lua cannot assign A.B before A exists: "A.B" writes "A = {}", then "A.B =
        // {}".
        if (types.IsClass(module) || !declared.Add(module))
            return;
        Declare(module[..Math.Max(0, module.LastIndexOf('.'))]);
        Line(module, "= {}");
    }

    private void Comment(string words)
    {
        // Without this test, an undocumented member would get a bare "---" line.
        if (words != "")
            Line("---", words);
    }

    /// <summary>
    /// Called without parts it writes a blank line, which separates entries.
    /// </summary>
    private void Line(params string[] parts) => text.AppendJoin(' ', parts.Where(part => part != "")).Append('\n');
}
