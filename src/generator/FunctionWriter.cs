using System;
using System.Collections.Generic;
using System.Globalization;
using System.Linq;
using System.Text;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.CSharp;

namespace Generator;

/// <summary>
/// Writes the wrappers of a class's functions and constructors: one for each name, which chooses among its forms.
/// </summary>
internal sealed class FunctionWriter(WrapperClass output)
{
    /// <summary>Offered only where the registry lists them.</summary>
    public static readonly HashSet<string> OfEveryObject =
    [
        "ToString",
        "Equals",
        "GetHashCode",
        "GetType",
        "Deconstruct",
    ];

    private readonly INamedTypeSymbol type = output.Type;

    /// <summary>False: there is none that scripts could call.</summary>
    public bool Constructor(RegistryFile.Name listed)
    {
        List<Form> forms = Forms(type.InstanceConstructors, listed);
        if (
            forms.Count == 0
            || type.GetMembers()
                .Any(m => m is IFieldSymbol { IsRequired: true } or IPropertySymbol { IsRequired: true })
        )
            return false;
        Register("New", forms, Choice("New", forms, $"invalid arguments to ctor method: {output.FullName}.New"));
        return true;
    }

    /// <summary>
    /// The class's own forms, those of its bases, and the shortcuts that fit it. False: there is none.
    /// </summary>
    public bool Function(RegistryFile.Name listed)
    {
        IEnumerable<IMethodSymbol> shortcuts = output
            .Context.Shortcuts.Where(s => s.Name == listed.CSharp && TypeFinder.Fits(type, s.Parameters[0].Type))
            .OrderBy(s => !TypeFinder.Same(type, s.Parameters[0].Type));
        List<Form> forms = Forms(Methods(listed.CSharp).Concat(shortcuts), listed);
        if (forms.Count == 0)
            return false;

        string name = listed.Script;
        Form first = forms[0];
        // Without optional parameters a lone form tells what is wrong with its arguments.
        string body =
            forms.Count > 1 || first.HasOptions
                ? Choice(name, forms, $"invalid arguments to method: {output.FullName}.{name}")
                : (first.IsOpen ? "" : $"if(Count(L)!={first.Most})return Miscounted(L);") + Call(first, name, "Check");
        Register(name, forms, body);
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

    /// <summary>In the order in which they are tried.</summary>
    private static List<Form> Forms(IEnumerable<IMethodSymbol> methods, RegistryFile.Name listed)
    {
        List<Form> forms = [];
        foreach (Form form in methods.Select(method => new Form(method, listed)))
            if (form.IsOffered && !forms.Any(earlier => earlier.Hides(form)))
                forms.Add(form);
        return forms.OrderBy(form => form.Rank).ToList();
    }

    private void Register(string name, List<Form> forms, string body)
    {
        foreach (IParameterSymbol parameter in forms.SelectMany(form => form.Arguments))
            output.Takes(parameter.Type, name);
        string results = forms.All(form => form.Results == forms[0].Results) ? "," + forms[0].Results : "";
        output.Register($"Function(\"{name}\",{output.Wrapper("f_" + name, body)}{results})");
    }

    /// <summary>The first form whose count and types fit is called.</summary>
    private string Choice(string name, List<Form> forms, string message)
    {
        bool isMixed = forms.Any(form => form.Offset == 0) && forms.Any(form => form.Offset == 1);
        StringBuilder body = new("int n=Count(L);");
        foreach (Form form in forms)
        {
            if (forms.TakeWhile(other => other != form).FirstOrDefault(other => other.Shadows(form)) is { } earlier)
                output.Unreachable.Add($"{name}({form}) behind ({earlier})");
            body.Append($"if({string.Join("&&", Tests(form, isMixed))}){{{Call(form, name, "To")}}}");
        }
        return body.Append($"return Fail(L,\"{message}\");").ToString();
    }

    private IEnumerable<string> Tests(Form form, bool isMixed)
    {
        yield return form.IsOpen ? $"n>={form.Least}"
        : form.Least == form.Most ? $"n=={form.Most}"
        : $"n>={form.Least}&&n<={form.Most}";
        if (form.Extends)
            yield return output.Test(form.Method.Parameters[0].Type, 1);
        else if (isMixed && form.Offset == 1)
            yield return output.Test(type, 1);
        for (int i = 0; i < form.Arguments.Count; i++)
        {
            IParameterSymbol parameter = form.Arguments[i];
            if (
                parameter.RefKind == RefKind.Out
                || parameter.IsParams
                || parameter.Type.SpecialType == SpecialType.System_Object
            )
                continue;
            int position = i + 1 + form.Offset;
            string test =
                output.Test(parameter.Type, position)
                + (output.RefusesNil(parameter, parameter.Type) ? $"&&!IsNil(L,{position})" : "");
            yield return position > form.Least ? $"(n<{position}||{test})" : test;
        }
    }

    /// <param name="read">The runtime's function that reads an argument, with a check or without.</param>
    private string Call(Form form, string name, string read)
    {
        IMethodSymbol method = form.Method;
        StringBuilder before = new();
        StringBuilder after = new();
        List<string> arguments = form.Extends ? [$"{read}<{output.Code(method.Parameters[0].Type)}>(L,1)"] : [];
        for (int i = 0; i < form.Arguments.Count; i++)
        {
            IParameterSymbol parameter = form.Arguments[i];
            string code = output.Code(parameter.Type);
            string value = Argument(parameter, i + 1 + form.Offset, read);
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
            if (Form.ComesBack(parameter))
                after.Append(output.Push(parameter.Type, "a" + i));
        }
        // A base class's form is called as such, or a wider one of the class itself would take its place.
        string owner = method.IsStatic
            ? output.Code(method.ContainingType)
            : output.Object(method.ContainingType, name);
        string list = string.Join(",", arguments);
        string call =
            method.MethodKind == MethodKind.Constructor ? output.Push(type, $"new {output.Code(type)}({list})")
            : method.ReturnsVoid ? $"{owner}.@{method.Name}({list});"
            : output.Push(method.ReturnType, $"{owner}.@{method.Name}({list})");
        return $"{before}{call}{after}return {form.Results};";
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
