using System;
using System.Collections.Generic;
using System.Globalization;
using System.Linq;
using System.Text;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.CSharp;

namespace Generator;

/// <summary>Writes the wrappers of one class and the method that registers them. Short code counts here: there are thousands.</summary>
internal sealed class ClassWriter(TypeFinder types, IReadOnlyList<IMethodSymbol> shortcuts, ISet<ISymbol> registered, INamedTypeSymbol type, RegistryFile.Entry entry)
{
    private static readonly HashSet<string> OfEveryObject = ["ToString", "Equals", "GetHashCode", "GetType", "Deconstruct"];

    private readonly StringBuilder wrappers = new(), registration = new();
    private readonly HashSet<string> written = [];
    private readonly string self = types.Code(type), fullName = types.Message(type);

    /// <summary>Members that the registry lists and the class does not have, and overloads that no script can reach.</summary>
    public readonly List<string> Missing = [], Unreachable = [];

    public string Write(string className)
    {
        foreach ((char kind, RegistryFile.Name name) in entry.Members) Member(kind, name);
        if (entry.Everything) AllMembers();
        string scriptName = types.Script(type);
        string opening = type.IsStatic ? $"r.BeginLibrary(\"{scriptName}\");" : $"r.BeginClass(typeof({self}),{Base()},\"{scriptName}\");";
        return $$"""
            {{Files.Head}}
            static unsafe class {{className}}{
            public static void Register(ScriptRegistry r){{{opening}}
            {{registration}}r.{{(type.IsStatic ? "EndLibrary" : "EndClass")}}();}
            {{wrappers}}}

            """;
    }

    private string Base()
    {
        if (type.IsValueType) return "null";
        INamedTypeSymbol? at = type.BaseType;
        while (at is { SpecialType: not SpecialType.System_Object } && !registered.Contains(at)) at = at.BaseType;
        return $"typeof({types.Code(at!)})";
    }

    private void Member(char kind, RegistryFile.Name listed)
    {
        string name = listed.CSharp, scriptName = listed.Script;
        if (!written.Add(scriptName)) return;
        bool known = kind switch
        {
            'f' when name == "new" => Constructor(listed),
            'f' => Function(listed, false),
            'r' when name == "this" => Indexer(),
            _ => Find(name) is { } symbol && Variable(symbol, kind, scriptName),
        };
        if (!known) Missing.Add(name);
    }

    private void AllMembers()
    {
        foreach (INamedTypeSymbol level in Levels())
            foreach (ISymbol symbol in level.GetMembers())
            {
                if (symbol.DeclaredAccessibility != Accessibility.Public || !symbol.CanBeReferencedByName || symbol.IsImplicitlyDeclared || OfEveryObject.Contains(symbol.Name)) continue;
                if (symbol is IMethodSymbol { MethodKind: MethodKind.Ordinary, IsGenericMethod: false } && written.Add(symbol.Name)) Function(new(symbol.Name), true);
                else if (symbol is IFieldSymbol or IPropertySymbol { IsIndexer: false } or IEventSymbol && written.Add(symbol.Name)) Variable(symbol, 'w', symbol.Name);
            }
        foreach (IMethodSymbol shortcut in shortcuts)
            if (SymbolEqualityComparer.Default.Equals(shortcut.Parameters[0].Type, type) && written.Add(shortcut.Name)) Function(new(shortcut.Name), true);
        // Components are made by adding them to an object.
        if (!type.IsStatic && !type.IsAbstract && !TypeFinder.Derives(type, "Stage.Component") && written.Add("new")) Constructor(new("new"));
    }

    /// <summary>The class and those bases that scripts do not know by themselves.</summary>
    private IEnumerable<INamedTypeSymbol> Levels()
    {
        yield return type;
        for (INamedTypeSymbol? at = type.BaseType; at is { SpecialType: SpecialType.None } && !registered.Contains(at); at = at.BaseType) yield return at;
    }

    private ISymbol? Find(string name)
    {
        for (INamedTypeSymbol? at = type; at is not null; at = at.BaseType)
            if (at.GetMembers(name).FirstOrDefault(m => m is IFieldSymbol or IPropertySymbol or IEventSymbol && m.DeclaredAccessibility == Accessibility.Public) is { } found) return found;
        return null;
    }

    private static bool Usable(ITypeSymbol type) => type is { IsRefLikeType: false, TypeKind: not (TypeKind.Pointer or TypeKind.FunctionPointer or TypeKind.TypeParameter) };

    private void Wrapper(string name, string body) =>
        wrappers.Append("static int ").Append(name).Append("(nint L){").Append(body).Append("}\n");

    private void Function(string scriptName, string body)
    {
        Wrapper("f_" + scriptName, body);
        registration.Append($"r.Function(\"{scriptName}\",&f_{scriptName});\n");
    }

    private string Object(string member) => type.IsValueType ? $"Unsafe.Unbox<{self}>(Self<object>(L,\"{member}\"))" : $"Self<{self}>(L,\"{member}\")";

    private bool Variable(ISymbol symbol, char kind, string scriptName)
    {
        ITypeSymbol valueType = symbol switch { IFieldSymbol f => f.Type, IPropertySymbol p => p.Type, _ => ((IEventSymbol)symbol).Type };
        if (!Usable(valueType)) return false;
        string target = symbol.IsStatic ? self : Object(scriptName), value = types.Code(valueType), place = target + ".@" + symbol.Name;
        if (kind == 'c' || entry.Everything && symbol is IFieldSymbol { HasConstantValue: true, ConstantValue: not (string or null or char) })
        {
            registration.Append($"r.Constant(\"{scriptName}\",Convert.ToDouble({place}));\n");
            return true;
        }
        // The runtime has to know the calling coroutine; reading the object tells it too.
        string first = symbol.IsStatic ? "Count(L);" : "";
        bool isEvent = kind == 'e' || symbol is IEventSymbol, writable = kind == 'w' && symbol switch
        {
            IFieldSymbol field => !field.IsReadOnly && !field.IsConst,
            IPropertySymbol property => property.SetMethod is { DeclaredAccessibility: Accessibility.Public, IsInitOnly: false },
            _ => true,
        };
        if (symbol is IPropertySymbol { GetMethod: null }) return false;
        if (kind == 'w' && !writable && !entry.Everything) Missing.Add(symbol.Name + " (setter)");
        if (isEvent)
        {
            Wrapper("g_" + scriptName, $"{first}Push(L,new ScriptEvent(typeof({value})));return 1;");
            string owner = symbol.IsStatic ? "" : $"var o={target};";
            place = symbol.IsStatic ? place : "o.@" + symbol.Name;
            Wrapper("s_" + scriptName, $"{first}{owner}var e=Change(L,\"{fullName}\",\"{scriptName}\");var h=({value})e.Handler;if(e.Adds){place}+=h;else {place}-=h;return 0;");
        }
        else
        {
            Wrapper("g_" + scriptName, $"{first}Push(L,{place});return 1;");
            if (writable) Wrapper("s_" + scriptName, $"{first}{place}=Check<{value}>(L,2);return 0;");
        }
        registration.Append($"r.Variable(\"{scriptName}\",&g_{scriptName},{(isEvent || writable ? "&s_" + scriptName : "null")});\n");
        return true;
    }

    private bool Indexer()
    {
        if (type.GetMembers().OfType<IPropertySymbol>().FirstOrDefault(p => p is { IsIndexer: true, GetMethod: not null, Parameters.Length: 1 }) is not { } indexer) return false;
        Wrapper("f_get_Item", $"Push(L,{Object("get_Item")}[Check<{types.Code(indexer.Parameters[0].Type)}>(L,2)]);return 1;");
        registration.Append("r.Indexer(&f_get_Item);\n");
        return true;
    }

    private bool Constructor(RegistryFile.Name listed)
    {
        Form[] forms = type.InstanceConstructors.Where(c => c.DeclaredAccessibility == Accessibility.Public && c.Parameters.All(p => Usable(p.Type))).Select(c => new Form(c, listed)).Where(f => f.IsOffered).ToArray();
        if (forms.Length == 0 || type.GetMembers().Any(m => m is IFieldSymbol { IsRequired: true } or IPropertySymbol { IsRequired: true })) return false;
        Choose("New", forms, $"invalid arguments to ctor method: {fullName}.New");
        return true;
    }

    private bool Function(RegistryFile.Name listed, bool exact)
    {
        string name = listed.CSharp, scriptName = listed.Script;
        List<Form> forms = [];
        for (INamedTypeSymbol? at = type; at is { SpecialType: not SpecialType.System_Object } || at is not null && OfEveryObject.Contains(name); at = at.BaseType)
            foreach (IMethodSymbol method in at.GetMembers(name).OfType<IMethodSymbol>())
                if (method is { MethodKind: MethodKind.Ordinary, IsGenericMethod: false, DeclaredAccessibility: Accessibility.Public }) Add(new(method, listed));
        foreach (IMethodSymbol shortcut in shortcuts)
            if (shortcut.Name == name && (exact ? SymbolEqualityComparer.Default.Equals(shortcut.Parameters[0].Type, type) : TypeFinder.Fits(type, shortcut.Parameters[0].Type))) Add(new(shortcut, listed));
        if (forms.Count == 0) return false;

        Form only = forms[0];
        // Without optional parameters a lone form tells what is wrong with its arguments.
        if (forms.Count == 1 && only.Least == only.Most - (only.Open ? 1 : 0))
            Function(scriptName, (only.Open ? "Count(L);" : $"int n=Count(L);if(n!={only.Most})return Miscounted(L,n);") + Call(only, scriptName, "Check"));
        else Choose(scriptName, forms, $"invalid arguments to method: {fullName}.{scriptName}");
        return true;

        void Add(Form form)
        {
            if (form.IsOffered && Usable(form.Method.ReturnType) && form.Method.Parameters.All(p => Usable(p.Type)) && !forms.Any(f => f.Hides(form))) forms.Add(form);
        }
    }

    /// <summary>The first form whose count and types fit is called.</summary>
    private void Choose(string scriptName, IEnumerable<Form> unordered, string message)
    {
        Form[] forms = unordered.OrderBy(f => f.Rank).ToArray();
        bool mixed = forms.Any(f => f.Offset == 0) && forms.Any(f => f.Offset == 1);
        StringBuilder body = new("int n=Count(L);");
        for (int i = 0; i < forms.Length; i++)
        {
            Form form = forms[i];
            if (forms.Take(i).FirstOrDefault(f => f.Shadows(form)) is { } earlier) Unreachable.Add($"{scriptName}({form}) behind ({earlier})");
            body.Append("if(").Append(form.Least == form.Most ? $"n=={form.Most}" : form.Open ? $"n>={form.Least}" : $"n>={form.Least}&&n<={form.Most}");
            if (form.Extends || mixed && form.Offset == 1) body.Append($"&&Is<{(form.Extends ? types.Code(form.Method.Parameters[0].Type) : self)}>(L,1)");
            for (int p = 0; p < form.Arguments.Count; p++)
            {
                IParameterSymbol parameter = form.Arguments[p];
                int position = p + 1 + form.Offset;
                if (parameter.RefKind == RefKind.Out || parameter.IsParams || parameter.Type.SpecialType == SpecialType.System_Object) continue;
                string test = $"Is<{types.Code(parameter.Type)}>(L,{position})";
                body.Append("&&").Append(position > form.Least ? $"(n<{position}||{test})" : test);
            }
            body.Append("){").Append(Call(form, scriptName, "To")).Append('}');
        }
        Function(scriptName, body.Append($"return Fail(L,\"{message}\");").ToString());
    }

    private string Call(Form form, string scriptName, string read)
    {
        IMethodSymbol method = form.Method;
        StringBuilder before = new(), after = new();
        List<string> arguments = [];
        int results = method.ReturnsVoid ? 0 : 1;
        if (form.Extends) arguments.Add($"{read}<{types.Code(method.Parameters[0].Type)}>(L,1)");
        for (int i = 0; i < form.Arguments.Count; i++)
        {
            IParameterSymbol parameter = form.Arguments[i];
            int position = i + 1 + form.Offset;
            string code = types.Code(parameter.Type), value = parameter.IsParams
                ? $"Rest<{types.Code(((IArrayTypeSymbol)parameter.Type).ElementType)}>(L,{position})"
                : $"{read}<{code}>(L,{position})";
            if (parameter.HasExplicitDefaultValue && !parameter.IsParams) value = $"n<{position}?{Default(parameter, code)}:{value}";
            switch (parameter.RefKind)
            {
                case RefKind.Out: arguments.Add($"out {code} a{i}"); break;
                case RefKind.Ref: before.Append($"{code} a{i}={value};"); arguments.Add($"ref a{i}"); break;
                default: arguments.Add(value); continue;
            }
            after.Append($"Push(L,a{i});");
            results++;
        }
        string list = string.Join(",", arguments);
        string call = method.MethodKind == MethodKind.Constructor ? $"new {self}({list})"
            : method.IsStatic ? $"{types.Code(method.ContainingType)}.@{method.Name}({list})"
            // A base class's form is called as such, or a wider one of the class itself would take its place.
            : $"{(type.IsValueType || SymbolEqualityComparer.Default.Equals(method.ContainingType, type) ? Object(scriptName) : $"Self<{types.Code(method.ContainingType)}>(L,\"{scriptName}\")")}.@{method.Name}({list})";
        if (!method.ReturnsVoid || method.MethodKind == MethodKind.Constructor)
        {
            results = after.Length == 0 ? 1 : results;
            call = after.Length == 0 ? $"Push(L,{call})" : $"var r={call};Push(L,r)";
        }
        return $"{before}{call};{after}return {results};";
    }

    private static string Default(IParameterSymbol parameter, string code) => parameter.ExplicitDefaultValue switch
    {
        null => $"default({code})",
        string text => SymbolDisplay.FormatLiteral(text, true),
        char letter => SymbolDisplay.FormatLiteral(letter, true),
        bool flag => flag ? "true" : "false",
        float.PositiveInfinity => "float.PositiveInfinity",
        float.NegativeInfinity => "float.NegativeInfinity",
        double.PositiveInfinity => "double.PositiveInfinity",
        float number => number.ToString("R", CultureInfo.InvariantCulture) + "f",
        double number => number.ToString("R", CultureInfo.InvariantCulture) + "d",
        var whole => $"({code})({((System.IFormattable)whole).ToString(null, CultureInfo.InvariantCulture)})",
    };

    /// <summary>One way to call a function.</summary>
    private sealed class Form(IMethodSymbol method, RegistryFile.Name listed)
    {
        public readonly IMethodSymbol Method = method;
        public readonly bool Extends = method.IsExtensionMethod;
        /// <summary>1 when the object comes first.</summary>
        public readonly int Offset = method.IsExtensionMethod || !method.IsStatic && method.MethodKind != MethodKind.Constructor ? 1 : 0;
        public readonly List<IParameterSymbol> Arguments = method.Parameters.Skip(method.IsExtensionMethod ? 1 : 0).ToList();

        /// <summary>Takes any number of further values.</summary>
        public bool Open => Arguments.Count > 0 && Arguments[Arguments.Count - 1].IsParams;
        public int Most => Offset + Arguments.Count;
        /// <summary>Shortcuts give plain numbers back: scripts may leave out the placeholders for those.</summary>
        public int Least => Offset + Math.Max(listed.Least, Arguments.FindLastIndex(p => !p.HasExplicitDefaultValue && !p.IsParams && !(Extends && p.RefKind == RefKind.Out)) + 1);
        /// <summary>The registry may leave out forms by their number of arguments.</summary>
        public bool IsOffered => Arguments.Count >= listed.Least && Arguments.Count <= listed.Most;

        /// <summary>What takes any value is tried last; a Lua string rather is a text than bytes.</summary>
        public int Rank => (Open ? 1000 - Arguments.Count : 0) + 10 * Arguments.Count(p => p.Type.SpecialType == SpecialType.System_Object)
            + Arguments.Count(p => p.Type is IArrayTypeSymbol { ElementType.SpecialType: SpecialType.System_Byte });

        public bool Hides(Form other) => Offset == other.Offset && Arguments.Count == other.Arguments.Count
            && Arguments.Zip(other.Arguments, (a, b) => SymbolEqualityComparer.Default.Equals(a.Type, b.Type)).All(same => same);

        /// <summary>Whatever fits the other form fits this one.</summary>
        public bool Shadows(Form other)
        {
            if (Offset != other.Offset || Least > other.Least || !Open && Most < other.Most) return false;
            for (int i = 0; i < Arguments.Count && i < other.Arguments.Count; i++)
            {
                ITypeSymbol mine = Arguments[i].Type, its = other.Arguments[i].Type;
                if (Arguments[i].IsParams) break;
                if (mine.SpecialType != SpecialType.System_Object && !(IsNumber(mine) && IsNumber(its)) && !TypeFinder.Fits(its, mine)) return false;
            }
            return true;
        }

        private static bool IsNumber(ITypeSymbol type) => type.SpecialType is >= SpecialType.System_SByte and <= SpecialType.System_Double;

        public override string ToString() => string.Join(", ", Arguments.Select(p => p.Type.Name));
    }
}
