using System;
using System.Collections.Generic;
using System.Globalization;
using System.Linq;
using System.Text;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.CSharp;

namespace Generator;

/// <summary>
/// Writes the wrappers of a class's functions and constructors: one for each name, which chooses among the overloads.
/// </summary>
internal sealed class FunctionWriter(WrapperClass output)
{
    /// <summary>The methods of System.Object, which are offered only where the registry lists them.</summary>
    public static readonly HashSet<string> OfEveryObject =
    [
        "ToString",
        "Equals",
        "GetHashCode",
        "GetType",
        "Deconstruct",
    ];

    private readonly INamedTypeSymbol type = output.Type;

    /// <summary>Returns false if there is no constructor that scripts could call.</summary>
    public bool Constructor(RegistryFile.Name listed)
    {
        List<Overload> overloads = Overloads(type.InstanceConstructors, listed);
        if (
            overloads.Count == 0
            || type.GetMembers()
                .Any(m => m is IFieldSymbol { IsRequired: true } or IPropertySymbol { IsRequired: true })
        )
            return false;
        Register("New", overloads, Choice("New", overloads, "invalid arguments to ctor method: "));
        return true;
    }

    /// <summary>
    /// Wraps the class's own overloads, those of its bases, and the shortcuts that fit it. Returns false if there are
    /// none.
    /// </summary>
    public bool Function(RegistryFile.Name listed)
    {
        IEnumerable<IMethodSymbol> shortcuts = output
            .Context.Shortcuts.Where(s => s.Name == listed.CSharp && TypeFinder.Fits(type, s.Parameters[0].Type))
            .OrderBy(s => !TypeFinder.Same(type, s.Parameters[0].Type));
        List<Overload> overloads = Overloads(Methods(listed.CSharp).Concat(shortcuts), listed);
        if (overloads.Count == 0)
            return false;

        string name = listed.Script;
        Overload first = overloads[0];
        // A single overload without optional parameters can say which argument is wrong.
        string body =
            overloads.Count > 1 || first.HasOptions
                ? Choice(name, overloads, "invalid arguments to method: ")
                : (first.HasParams ? "" : $"if(Count(L)!={first.Most})return Miscounted(L);")
                    + Call(first, name, "Check");
        Register(name, overloads, body);
        return true;
    }

    private IEnumerable<IMethodSymbol> Methods(string name)
    {
        for (
            INamedTypeSymbol? at = type;
            at is not null && (at.SpecialType != SpecialType.System_Object || OfEveryObject.Contains(name));
            at = at.BaseType
        )
            foreach (IMethodSymbol method in at.GetMembers(name).OfType<IMethodSymbol>())
                if (method is { MethodKind: MethodKind.Ordinary, IsGenericMethod: false })
                    yield return method;
    }

    /// <summary>The overloads, in the order in which they are tried.</summary>
    private static List<Overload> Overloads(IEnumerable<IMethodSymbol> methods, RegistryFile.Name listed)
    {
        List<Overload> overloads = [];
        foreach (Overload overload in methods.Select(method => new Overload(method, listed)))
            if (overload.IsOffered && !overloads.Any(earlier => earlier.Hides(overload)))
                overloads.Add(overload);
        return overloads.OrderBy(overload => overload.Rank).ToList();
    }

    private void Register(string name, List<Overload> overloads, string body)
    {
        output.Functions.Add((name, overloads));
        foreach (IParameterSymbol parameter in overloads.SelectMany(overload => overload.Arguments))
            output.Takes(parameter.Type, name);
        string results = overloads.All(overload => overload.Results == overloads[0].Results)
            ? "," + overloads[0].Results
            : "";
        output.Register($"Function(\"{name}\",{output.Wrapper("f_" + name, body)}{results})");
    }

    /// <summary>Writes the dispatch: the first overload whose count and types fit is called.</summary>
    private string Choice(string name, List<Overload> overloads, string message)
    {
        bool isMixed =
            overloads.Any(overload => overload.Offset == 0) && overloads.Any(overload => overload.Offset == 1);
        StringBuilder body = new("int n=Count(L);");
        foreach (Overload overload in overloads)
        {
            if (
                overloads.TakeWhile(other => other != overload).FirstOrDefault(other => other.Shadows(overload)) is
                { } earlier
            )
                output.Unreachable.Add($"{name}({overload}) behind ({earlier})");
            body.Append($"if({string.Join("&&", Tests(overload, isMixed))}){{{Call(overload, name, "To")}}}");
        }
        bool hasObject = overloads.All(overload => overload.Offset == 1);
        string forms = string.Join(" or ", overloads.Select(overload => overload.Form).Distinct());
        return body.Append(
                $"return Unfitting(L,\"{message}\",\"{output.FullName}.{name}\",{(hasObject ? "true" : "false")},\"{forms}\");"
            )
            .ToString();
    }

    private IEnumerable<string> Tests(Overload overload, bool isMixed)
    {
        yield return overload.HasParams ? $"n>={overload.Least}"
        : overload.Least == overload.Most ? $"n=={overload.Most}"
        : $"n>={overload.Least}&&n<={overload.Most}";
        if (overload.Extends)
            yield return output.Test(overload.Method.Parameters[0].Type, 1);
        else if (isMixed && overload.Offset == 1)
            yield return output.Test(type, 1);
        for (int i = 0; i < overload.Arguments.Count; i++)
        {
            IParameterSymbol parameter = overload.Arguments[i];
            if (
                parameter.RefKind == RefKind.Out
                || parameter.IsParams
                || parameter.Type.SpecialType == SpecialType.System_Object
            )
                continue;
            int position = i + 1 + overload.Offset;
            string test =
                output.Test(parameter.Type, position)
                + (output.RefusesNil(parameter, parameter.Type) ? $"&&!IsNil(L,{position})" : "");
            yield return position > overload.Least ? $"(n<{position}||{test})" : test;
        }
    }

    /// <param name="read">The runtime's function that reads an argument, with a check or without.</param>
    private string Call(Overload overload, string name, string read)
    {
        IMethodSymbol method = overload.Method;
        StringBuilder before = new();
        StringBuilder after = new();
        List<string> arguments = overload.Extends ? [$"{read}<{output.Code(method.Parameters[0].Type)}>(L,1)"] : [];
        for (int i = 0; i < overload.Arguments.Count; i++)
        {
            IParameterSymbol parameter = overload.Arguments[i];
            string code = output.Code(parameter.Type);
            string value = Argument(parameter, i + 1 + overload.Offset, read);
            if (parameter.RefKind == RefKind.Ref)
                before.Append($"{code} a{i}={value};");
            arguments.Add(
                parameter.RefKind switch
                {
                    RefKind.Out => $"out {code} a{i}",
                    RefKind.Ref => $"ref a{i}",
                    _ => value,
                }
            );
            if (Overload.ComesBack(parameter))
                after.Append(output.Push(parameter.Type, "a" + i));
        }
        // An overload of a base class is called through that class; otherwise C# would prefer a wider one of the
        // derived class.
        string owner = method.IsStatic
            ? output.Code(method.ContainingType)
            : output.Object(method.ContainingType, name);
        string list = string.Join(",", arguments);
        string call =
            method.MethodKind == MethodKind.Constructor ? output.Push(type, $"new {output.Code(type)}({list})")
            : method.ReturnsVoid ? $"{owner}.@{method.Name}({list});"
            : output.Push(method.ReturnType, $"{owner}.@{method.Name}({list})");
        return $"{before}{call}{after}return {overload.Results};";
    }

    private string Argument(IParameterSymbol parameter, int position, string read)
    {
        if (parameter is { IsParams: true, Type: IArrayTypeSymbol rest })
            return $"Rest<{output.Code(rest.ElementType)}>(L,{position})";
        string code = output.Code(parameter.Type);
        string value = $"{(output.RefusesNil(parameter, parameter.Type) ? "Need" : read)}<{code}>(L,{position})";
        return parameter.HasExplicitDefaultValue
            ? $"Count(L)<{position}?{Default(parameter.ExplicitDefaultValue, code)}:{value}"
            : value;
    }

    private static string Default(object? value, string code) =>
        value switch
        {
            null => $"default({code})",
            string or char or bool => SymbolDisplay.FormatPrimitive(
                value,
                quoteStrings: true,
                useHexadecimalNumbers: false
            )!,
            float or double => $"({code})({Fraction(Convert.ToDouble(value))})",
            _ => $"({code})({Convert.ToString(value, CultureInfo.InvariantCulture)})",
        };

    private static string Fraction(double number) =>
        number switch
        {
            double.NaN => "0d/0",
            double.PositiveInfinity => "1d/0",
            double.NegativeInfinity => "-1d/0",
            _ => number.ToString("R", CultureInfo.InvariantCulture) + "d",
        };
}
