using System;
using System.Collections.Generic;
using System.Linq;
using Microsoft.CodeAnalysis;

namespace Generator;

/// <summary>One overload of a function. Argument counts include the object itself.</summary>
internal sealed class Overload(IMethodSymbol method, RegistryFile.Name listed)
{
    public IMethodSymbol Method => method;
    public bool Extends => method.IsExtensionMethod;

    /// <summary>1 when the object comes first.</summary>
    public int Offset => Extends || !method.IsStatic && method.MethodKind != MethodKind.Constructor ? 1 : 0;

    /// <summary>The parameters after the object.</summary>
    public List<IParameterSymbol> Arguments { get; } =
        method.Parameters.Skip(method.IsExtensionMethod ? 1 : 0).ToList();

    /// <summary>True if it ends with a params array.</summary>
    public bool HasParams => Arguments.LastOrDefault() is { IsParams: true, Type: IArrayTypeSymbol };
    public int Most => Offset + Arguments.Count;
    public int Least => Offset + Math.Max(listed.Least, Arguments.FindLastIndex(IsNeeded) + 1);
    public bool HasOptions => Least < Most - (HasParams ? 1 : 0);
    public int Results =>
        (method.ReturnsVoid && method.MethodKind != MethodKind.Constructor ? 0 : 1) + Arguments.Count(ComesBack);

    /// <summary>The registry may exclude overloads by their number of arguments.</summary>
    public bool IsOffered =>
        method.DeclaredAccessibility == Accessibility.Public
        && Arguments.Count >= listed.Least
        && Arguments.Count <= listed.Most
        && TypeFinder.Usable(method.ReturnType)
        && method.Parameters.All(p => TypeFinder.Usable(p.Type));

    /// <summary>
    /// Lower ranks are tried first. Overloads with a params array come last, the longest first, and before them those
    /// that take any object. A Lua string prefers a string parameter to a byte array.
    /// </summary>
    public int Rank =>
        (HasParams ? 10_000 - 100 * Arguments.Count : 0)
        + 10 * Arguments.Count(p => p.Type.SpecialType == SpecialType.System_Object)
        + Arguments.Count(p => p.Type is IArrayTypeSymbol { ElementType.SpecialType: SpecialType.System_Byte });

    public static bool ComesBack(IParameterSymbol parameter) => parameter.RefKind is RefKind.Out or RefKind.Ref;

    /// <summary>True if both have the same parameters, as with an override or a shortcut for a base class.</summary>
    public bool Hides(Overload other) =>
        Offset == other.Offset
        && Arguments.Count == other.Arguments.Count
        && Arguments.Zip(other.Arguments, (a, b) => TypeFinder.Same(a.Type, b.Type)).All(same => same);

    /// <summary>True if every call that fits the other overload also fits this one.</summary>
    public bool Shadows(Overload other) =>
        Offset == other.Offset
        && Least <= other.Least
        && (HasParams || !other.HasParams && Most >= other.Most)
        && Arguments
            .Zip(other.Arguments, (mine, its) => mine.IsParams || Covers(mine.Type, its.Type))
            .All(covers => covers);

    /// <summary>The parameters as an author of scripts knows them, optional ones in brackets.</summary>
    public string Form =>
        $"({string.Join(", ", Arguments.Select((p, i) => p.IsParams ? "..." : i + Offset < Least ? Kind(p.Type) : $"[{Kind(p.Type)}]"))})";

    private static string Kind(ITypeSymbol type) =>
        type switch
        {
            { SpecialType: SpecialType.System_Object } => "any value",
            { SpecialType: SpecialType.System_Boolean } => "boolean",
            { SpecialType: SpecialType.System_String } => "string",
            INamedTypeSymbol { Name: "Nullable" } optional => Kind(optional.TypeArguments[0]),
            INamedTypeSymbol { DelegateInvokeMethod: not null } => "function",
            IArrayTypeSymbol or INamedTypeSymbol { IsGenericType: true } => "table",
            _ => IsNumber(type) ? "number" : type.Name,
        };

    public override string ToString() => string.Join(", ", Arguments.Select(p => p.Type.Name));

    /// <summary>Scripts may omit the placeholders for the out parameters of shortcuts.</summary>
    private bool IsNeeded(IParameterSymbol parameter) =>
        !parameter.HasExplicitDefaultValue
        && parameter is not { IsParams: true, Type: IArrayTypeSymbol }
        && !(Extends && parameter.RefKind == RefKind.Out);

    private static bool Covers(ITypeSymbol mine, ITypeSymbol its) =>
        mine.SpecialType == SpecialType.System_Object || IsNumber(mine) && IsNumber(its) || TypeFinder.Fits(its, mine);

    private static bool IsNumber(ITypeSymbol type) =>
        type.SpecialType is >= SpecialType.System_SByte and <= SpecialType.System_Double;
}
