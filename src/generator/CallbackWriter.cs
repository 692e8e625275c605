using System.Collections.Generic;
using System.Linq;
using System.Text;
using Microsoft.CodeAnalysis;

namespace Generator;

/// <summary>Writes what the callback factory needs of each callback type: the class of the target that a script function gets, shared by
/// types of equal signature, how a callback is bound to it, and the no-op.</summary>
internal sealed class CallbackWriter(TypeFinder types)
{
    private readonly Dictionary<string, string> targets = [];
    private readonly StringBuilder classes = new(), registration = new(), constructors = new();

    /// <summary>Adds a type; the result is the name of its constructor for scripts.</summary>
    public string Add(INamedTypeSymbol type)
    {
        IMethodSymbol signature = type.DelegateInvokeMethod!;
        string code = types.Code(type), name = types.Message(type).Replace('.', '_').Replace('<', '_').Replace(',', '_').Replace("[]", "s").Replace(">", "");
        string parameters = string.Join(",", signature.Parameters.Select((p, i) => $"{types.Code(p.Type)} a{i}")), result = types.Code(signature.ReturnType);
        string key = result + "(" + parameters + ")";
        if (!targets.TryGetValue(key, out string? target))
        {
            targets[key] = target = name + "_Event";
            string arguments = string.Join(",", signature.Parameters.Select((_, i) => "a" + i));
            IEnumerable<string> kinds = signature.Parameters.Select(p => types.Code(p.Type)).Concat(signature.ReturnsVoid ? [] : [result]);
            string call = signature.ReturnsVoid ? "Call" : "Invoke";
            classes.Append($$"""
                sealed class {{target}}(LuaFunction f,LuaTable s,bool w):ScriptTarget(f,s,w){
                public {{result}} Call({{parameters}})=>Function.{{call}}{{Of(kinds)}}({{arguments}});
                public {{result}} CallWithSelf({{parameters}})=>Function.{{call}}{{Of(new[] { "LuaTable" }.Concat(kinds))}}(Self{{(arguments == "" ? "" : "," + arguments)}});}

                """);
            static string Of(IEnumerable<string> kinds) => kinds.Any() ? $"<{string.Join(",", kinds)}>" : "";
        }
        registration.Append($"DelegateFactory.Register<{code},{target}>((f,s,w)=>new(f,s,w),t=>t.WithSelf?t.CallWithSelf:t.Call,({string.Join(",", signature.Parameters.Select((_, i) => "a" + i))})=>{(signature.ReturnsVoid ? "{}" : $"default({result})")});\n");
        constructors.Append($"public static int {name}(nint L)=>Callback(L,typeof({code}));\n");
        return name;
    }

    public string Write() => $$"""
        {{Files.Head}}
        static unsafe class Callbacks{
        public static void Register(){
        {{registration}}}
        {{constructors}}{{classes}}}

        """;
}
