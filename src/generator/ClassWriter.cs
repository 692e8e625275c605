/*
 * Turns one registry entry into the wrapper text of one class. Write opens the registration, adds
 * the members that the entry lists, then the other public ones if it asks for everything, and
 * closes the registration. Functions and constructors go to a FunctionWriter, while variables,
 * events and the indexer are written here. Both add to the same WrapperClass, so the order of the
 * calls matters.
 */
using System.Collections.Generic;
using System.Linq;
using Microsoft.CodeAnalysis;

namespace Generator;

/// <summary>
/// Goes through the members that one class offers to scripts, and writes the wrappers of its variables.
/// </summary>
internal sealed class ClassWriter(WrapperClass output, RegistryFile.Entry entry, bool isBaseless)
{
    private readonly INamedTypeSymbol type = output.Type;
    private readonly FunctionWriter functions = new(output);
    /// <summary>
    /// Script names already dealt with. Listed members come first, so they win over what AllMembers
    /// finds, even if writing them failed.
    /// </summary>
    private readonly HashSet<string> written = [];

    public string Write()
    {
        // The first class above those that Levels covers, so that it can supply what is not
        // written here. Base() reads it, so it must be set first.
        output.Base = type.IsValueType ? null : Levels().Last().BaseType;
        string name = output.Context.Types.Script(type);
        output.Register(
            type.IsStatic ? $"BeginLibrary(\"{name}\")" : $"BeginClass(typeof({output.Code(type)}),{Base()},\"{name}\")"
        );
        // A repeated script name is skipped silently. The script name is the key, so a member A
        // that is listed as B leaves the name A free for AllMembers.
        foreach ((char kind, RegistryFile.Name member) in entry.Members)
            if (written.Add(member.Script) && !Listed(kind, member))
                output.Missing.Add(member.CSharp);
        if (entry.Everything)
            AllMembers();
        output.Register(type.IsStatic ? "EndLibrary()" : "EndClass()");
        return output.ToString();
    }

    private string Base() => output.Base is null ? "null" : $"typeof({output.Code(output.Base)})";

    /// <summary>The class and those of its base classes that are not registered themselves.</summary>
    private IEnumerable<INamedTypeSymbol> Levels()
    {
        yield return type;
        // For C : B : A with only A registered, this yields C and B, and A becomes the base. If
        // isBaseless is set, it yields A too and stops at object, whose SpecialType is not None.
        for (
            INamedTypeSymbol? at = type.BaseType;
            at is { SpecialType: SpecialType.None } && (isBaseless || !output.Context.Registered.Contains(at));
            at = at.BaseType
        )
            yield return at;
    }

    /// <summary>Returns false if the class has no such member.</summary>
    private bool Listed(char kind, RegistryFile.Name member) =>
        kind switch
        {
            'f' when member.CSharp == "new" => functions.Constructor(member),
            'f' => functions.Function(member),
            'r' when member.CSharp == "this" => Indexer(),
            _ => FindVariable(member.CSharp) is { } symbol && Variable(symbol, kind, member.Script),
        };

    private void AllMembers()
    {
        // Levels starts at the class itself, so a member that hides or overrides an inherited one
        // takes the name first. A variable of an unusable type is left out here without being
        // reported.
        foreach (ISymbol symbol in Levels().SelectMany(level => level.GetMembers()).Where(IsOffered))
            if (
                symbol is IMethodSymbol { MethodKind: MethodKind.Ordinary, IsGenericMethod: false }
                && written.Add(symbol.Name)
            )
                functions.Function(new(symbol.Name));
            else if (IsVariable(symbol) && written.Add(symbol.Name))
                Variable(symbol, Access(symbol), symbol.Name);
        // The class's own members are already written, so they win over a shortcut of the same
        // name.
        foreach (IMethodSymbol shortcut in output.Context.Shortcuts)
            if (TypeFinder.Same(shortcut.Parameters[0].Type, type) && written.Add(shortcut.Name))
                functions.Function(new(shortcut.Name));
        // Components are made by adding them to an object.
        bool isComponent = TypeFinder.Fits(type, output.Context.Types.Find("Stage.Component", "")!);
        if (!type.IsStatic && !type.IsAbstract && !isComponent && written.Add("new"))
            functions.Constructor(new("new"));

        // NameOf knows only types that CallbackWriter.Add has seen, so callbacks must be added
        // before this runs or their events drop out.
        bool IsOffered(ISymbol symbol) =>
            symbol
                is {
                    DeclaredAccessibility: Accessibility.Public,
                    CanBeReferencedByName: true,
                    IsImplicitlyDeclared: false
                }
            && !FunctionWriter.OfEveryObject.Contains(symbol.Name)
            // An event is only for C# if scripts cannot make its handlers.
            && !(symbol is IEventSymbol { Type: var handler } && output.Context.Callbacks.NameOf(handler) is null);

        static char Access(ISymbol symbol) =>
            symbol is IFieldSymbol { ConstantValue: not (null or string or char), Type.TypeKind: not TypeKind.Enum }
                ? 'c'
            : IsWritable(symbol) ? 'w'
            : 'r';
    }

    private static bool IsVariable(ISymbol symbol) =>
        symbol
            is IFieldSymbol
                or IEventSymbol
                or IPropertySymbol { IsIndexer: false, GetMethod.DeclaredAccessibility: Accessibility.Public };

    /// <summary>
    /// An init-only property can't be assigned after construction, so a generated setter for it
    /// would not compile.
    /// </summary>
    private static bool IsWritable(ISymbol symbol) =>
        symbol
            is IEventSymbol
                or IFieldSymbol { IsReadOnly: false, IsConst: false }
                or IPropertySymbol { SetMethod: { DeclaredAccessibility: Accessibility.Public, IsInitOnly: false } };

    /// <summary>
    /// Unlike Levels, this also searches registered base classes, so an entry can list an inherited
    /// variable. The nearest declaration wins.
    /// </summary>
    private ISymbol? FindVariable(string name)
    {
        for (INamedTypeSymbol? at = type; at is not null; at = at.BaseType)
            if (
                at.GetMembers(name)
                    .FirstOrDefault(m => IsVariable(m) && m.DeclaredAccessibility == Accessibility.Public) is
                { } found
            )
                return found;
        return null;
    }

    private bool Variable(ISymbol symbol, char kind, string name)
    {
        ITypeSymbol valueType = symbol switch
        {
            IFieldSymbol field => field.Type,
            IPropertySymbol property => property.Type,
            _ => ((IEventSymbol)symbol).Type,
        };
        if (!TypeFinder.Usable(valueType))
            return false;
        string owner = symbol.IsStatic ? output.Code(type) : output.Object(type, name);
        // The @ lets a member compile whose name is a C# keyword.
        string place = $"{owner}.@{symbol.Name}";
        string code = output.Code(valueType);
        output.Variables.Add((name, symbol, valueType, kind is 'w' or 'e'));
        if (kind == 'c')
        {
            output.Register($"Constant(\"{name}\",Convert.ToDouble({place}))");
            return true;
        }

        string getter = output.Push(valueType, place);
        string? setter = null;
        if (kind == 'e' || symbol is IEventSymbol)
        {
            // Outside its class a C# event allows only += and -=, so reading gives a ScriptEvent
            // and the setter applies each assigned change. The owner stands alone as a statement
            // here, so Object must return an expression that C# accepts as one, such as a call.
            getter = $"{(symbol.IsStatic ? "" : owner + ";")}Push(L,new ScriptEvent(typeof({code})));";
            setter =
                $"foreach(var c in ScriptEvent.Assigned(L,\"{output.FullName}\",\"{name}\"))"
                + $"if(c.Adds){place}+=({code})c.Handler;else {place}-=({code})c.Handler;";
        }
        else if (kind == 'w' && IsWritable(symbol))
            setter = $"{place}={(output.RefusesNil(symbol, valueType) ? "Need" : "Check")}<{code}>(L,2);";
        else if (kind == 'w')
            output.Missing.Add(symbol.Name + " (setter)");

        if (setter is not null)
            output.Takes(valueType, name);
        // The number returned tells Lua how many results were pushed: one by a getter, none by a
        // setter.
        string get = output.Wrapper("g_" + name, getter + "return 1;");
        // A variable listed as 'w' that can't be written stays readable: its setter is null, and
        // only "NAME (setter)" is reported.
        string set = setter is null ? "null" : output.Wrapper("s_" + name, setter + "return 0;");
        output.Register($"Variable(\"{name}\",{get},{set})");
        return true;
    }

    private bool Indexer()
    {
        // Only the class's own indexers count, not inherited ones, and the first with a single
        // parameter is taken.
        IPropertySymbol? indexer = type.GetMembers()
            .OfType<IPropertySymbol>()
            .FirstOrDefault(p => p is { IsIndexer: true, GetMethod: not null, Parameters.Length: 1 });
        if (indexer is null)
            return false;
        output.Variables.Add(("this", indexer, indexer.Type, false));
        output.Functions.Add(("get_Item", [new(indexer.GetMethod!, new("get_Item"))]));
        string item = $"{output.Object(type, "get_Item")}[Check<{output.Code(indexer.Parameters[0].Type)}>(L,2)]";
        // The two arguments counted are the object and the index, which is at position 2.
        output.Register(
            $"Indexer({output.Wrapper("f_get_Item", $"if(Count(L)!=2)return Miscounted(L);{output.Push(indexer.Type, item)}return 1;")})"
        );
        return true;
    }
}
