using System;
using System.Collections.Generic;
using System.Linq;
using Microsoft.CodeAnalysis;

namespace Generator;

/// <summary>One way to call a function. Counts of arguments include the object.</summary>
internal sealed class Form(IMethodSymbol method, RegistryFile.Name listed)
{
    public IMethodSymbol Method => method;
    public bool Extends => method.IsExtensionMethod;

    /// <summary>1 when the object comes first.</summary>
    public int Offset => Extends || !method.IsStatic && method.MethodKind != MethodKind.Constructor ? 1 : 0;

    /// <summary>The parameters after the object.</summary>
    public List<IParameterSymbol> Arguments { get; } =
        method.Parameters.Skip(method.IsExtensionMethod ? 1 : 0).ToList();

    /// <summary>Takes any number of further values.</summary>
    public bool IsOpen => Arguments.LastOrDefault() is { IsParams: true, Type: IArrayTypeSymbol };
    public int Most => Offset + Arguments.Count;
    public int Least => Offset + Math.Max(listed.Least, Arguments.FindLastIndex(IsNeeded) + 1);
    public bool HasOptions => Least < Most - (IsOpen ? 1 : 0);
    public int Results =>
        (method.ReturnsVoid && method.MethodKind != MethodKind.Constructor ? 0 : 1) + Arguments.Count(ComesBack);

    /// <summary>The registry may leave out forms by their number of arguments.</summary>
    public bool IsOffered =>
        method.DeclaredAccessibility == Accessibility.Public
        && Arguments.Count >= listed.Least
        && Arguments.Count <= listed.Most
        && TypeFinder.Usable(method.ReturnType)
        && method.Parameters.All(p => TypeFinder.Usable(p.Type));

    /// <summary>
    /// The lowest is tried first: open forms come last, the longest of them first, and before them what takes any
    /// value. A Lua string rather is a text than bytes.
    /// </summary>
    public int Rank =>
        (IsOpen ? 10_000 - 100 * Arguments.Count : 0)
        + 10 * Arguments.Count(p => p.Type.SpecialType == SpecialType.System_Object)
        + Arguments.Count(p => p.Type is IArrayTypeSymbol { ElementType.SpecialType: SpecialType.System_Byte });

    public static bool ComesBack(IParameterSymbol parameter) => parameter.RefKind is RefKind.Out or RefKind.Ref;

    /// <summary>The same parameters: an override, or a shortcut for a base class.</summary>
    public bool Hides(Form other) =>
        Offset == other.Offset
        && Arguments.Count == other.Arguments.Count
        && Arguments.Zip(other.Arguments, (a, b) => TypeFinder.Same(a.Type, b.Type)).All(same => same);

    /// <summary>Whatever fits the other form fits this one.</summary>
    public bool Shadows(Form other) =>
        Offset == other.Offset
        && Least <= other.Least
        && (IsOpen || !other.IsOpen && Most >= other.Most)
        && Arguments
            .Zip(other.Arguments, (mine, its) => mine.IsParams || Covers(mine.Type, its.Type))
            .All(covers => covers);

    public override string ToString() => string.Join(", ", Arguments.Select(p => p.Type.Name));

    /// <summary>Shortcuts give plain numbers back: scripts may leave out the placeholders for those.</summary>
    private bool IsNeeded(IParameterSymbol parameter) =>
        !parameter.HasExplicitDefaultValue
        && parameter is not { IsParams: true, Type: IArrayTypeSymbol }
        && !(Extends && parameter.RefKind == RefKind.Out);

    private static bool Covers(ITypeSymbol mine, ITypeSymbol its) =>
        mine.SpecialType == SpecialType.System_Object || IsNumber(mine) && IsNumber(its) || TypeFinder.Fits(its, mine);

    private static bool IsNumber(ITypeSymbol type) =>
        type.SpecialType is >= SpecialType.System_SByte and <= SpecialType.System_Double;
}
