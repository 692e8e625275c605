using System.Collections.Generic;
using System.Linq;
using System.Text;
using Microsoft.CodeAnalysis;

namespace Generator;

/// <summary>
/// Writes what each callback type needs: its creator and no-op, its check and push functions, the constructor for
/// scripts, and the target class that calls the script function. Types of equal signature share one target class.
/// </summary>
internal sealed class CallbackWriter(TypeFinder types)
{
    private readonly Dictionary<ISymbol, string> names = new(SymbolEqualityComparer.Default);
    private readonly Dictionary<string, string> targets = [];
    private readonly StringBuilder registration = new();
    private readonly StringBuilder members = new();

    /// <summary>Adds a callback type and returns the name of its constructor's wrapper.</summary>
    public string Add(INamedTypeSymbol type)
    {
        IMethodSymbol signature = type.DelegateInvokeMethod!;
        string code = types.Code(type);
        string name = names[type] = types.Identifier(type);
        string target = Target(signature, name);
        string noOp = signature.ReturnsVoid ? "{}" : "{return default;}";
        registration.Append($"dict[typeof({code})]=new({name});\n");
        members.Append(
            $$"""
            static Delegate {{name}}(LuaFunction f,LuaTable s,bool w){if(f is null)return ({{code}})(static delegate{{noOp}});
            var t=DelegateFactory.Target(f,s,static(f,s)=>new {{target}}(f,s));return w?new {{code}}(t.CallWithSelf):new {{code}}(t.Call);}
            public static bool Check_{{name}}(nint L,int p)=>IsObject<{{code}}>(L,p);
            public static void Push_{{name}}(nint L,{{code}} v)=>Push<Delegate>(L,v);
            public static int New_{{name}}(nint L)=>DelegateFactory.Construct(L,typeof({{code}}));

            """
        );
        return "Callbacks.New_" + name;
    }

    /// <summary>
    /// The identifier in the names of the type's check and push functions, or null if it is not a registered callback
    /// type.
    /// </summary>
    public string? NameOf(ITypeSymbol type) => names.TryGetValue(type, out string? name) ? name : null;

    public string Write() =>
        $$"""
            {{ApiWriter.Head}}
            static class Callbacks{
            public static void Register(System.Collections.Generic.Dictionary<Type,DelegateFactory.DelegateCreate> dict){
            {{registration}}}
            {{members}}}

            """;

    private string Target(IMethodSymbol signature, string name)
    {
        string parameters = string.Join(",", signature.Parameters.Select((p, i) => $"{types.Code(p.Type)} a{i}"));
        string result = types.Code(signature.ReturnType);
        string key = $"{result}({parameters})";
        if (targets.TryGetValue(key, out string? target))
            return target;
        string call =
            string.Concat(signature.Parameters.Select((_, i) => $".With(a{i})"))
            + (signature.ReturnsVoid ? ".End()" : $".End<{result}>()");
        members.Append(
            $$"""
            sealed class {{name}}_Event(LuaFunction f,LuaTable s):ScriptTarget(f,s){
            public {{result}} Call({{parameters}})=>Function.Begin(){{call}};
            public {{result}} CallWithSelf({{parameters}})=>Function.Begin().With(Self){{call}};}

            """
        );
        return targets[key] = name + "_Event";
    }
}
