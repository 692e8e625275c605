using System.Collections.Generic;
using System.Linq;
using System.Text;
using Microsoft.CodeAnalysis;

namespace Generator;

/// <summary>
/// The generated class that holds the wrappers of one type, while it is being written, and the pieces of code that all
/// wrappers are made of. Short code counts here: there are thousands.
/// </summary>
internal sealed class WrapperClass(ApiContext context, INamedTypeSymbol type, bool isPlatform)
{
    private readonly StringBuilder wrappers = new();
    private readonly StringBuilder registration = new();

    public ApiContext Context => context;
    public INamedTypeSymbol Type => type;
    public string Name { get; } = context.Types.Identifier(type) + "_Wrap";

    /// <summary>The type as messages to scripts call it.</summary>
    public string FullName { get; } = context.Types.Message(type);

    /// <summary>Members that the registry lists and the class does not have.</summary>
    public List<string> Missing { get; } = [];

    /// <summary>Overloads behind which another takes every call.</summary>
    public List<string> Unreachable { get; } = [];

    /// <summary>Members that take a callback of a type that the registry does not list.</summary>
    public List<string> Unmakeable { get; } = [];

    /// <summary>The result is the wrapper's address.</summary>
    public string Wrapper(string name, string body)
    {
        wrappers.Append("static int ").Append(name).Append("(nint L){").Append(body).Append("}\n");
        return "&" + name;
    }

    /// <summary>A call of the runtime's registry.</summary>
    public void Register(string call) => registration.Append("r.").Append(call).Append(";\n");

    public string Code(ITypeSymbol of) => context.Types.Code(of);

    /// <summary>Reads the object that a member is used on, as one of the class that declares it.</summary>
    public string Object(INamedTypeSymbol declaring, string member) =>
        type.IsValueType ? $"Value<{Code(type)}>(L,\"{member}\")" : $"Self<{Code(declaring)}>(L,\"{member}\")";

    /// <summary>Whether an argument fits, as overloads test it.</summary>
    public string Test(ITypeSymbol of, int position) =>
        context.Callbacks.NameOf(of) is { } callback
            ? $"(IsFunction(L,{position})||Callbacks.Check_{callback}(L,{position}))"
            : $"Is<{Code(of)}>(L,{position})";

    /// <summary>
    /// The platform's members refuse nil where their types say so: kept, it would fail frames later and far from the
    /// script that gave it. What the client's own members make of nil is their own business.
    /// </summary>
    public bool RefusesNil(ISymbol receiver, ITypeSymbol of) =>
        isPlatform
        && of is { IsReferenceType: true, NullableAnnotation: NullableAnnotation.NotAnnotated }
        && !(receiver is IPropertySymbol { SetMethod: { } setter } ? setter.Parameters[0] : receiver)
            .GetAttributes()
            .Any(attribute => attribute.AttributeClass?.Name == "AllowNullAttribute");

    public string Push(ITypeSymbol of, string value) =>
        context.Callbacks.NameOf(of) is { } callback ? $"Callbacks.Push_{callback}(L,{value});" : $"Push(L,{value});";

    /// <summary>Called for every type that scripts hand to a member.</summary>
    public void Takes(ITypeSymbol of, string member)
    {
        if (of.TypeKind == TypeKind.Delegate && context.Callbacks.NameOf(of) is null)
            Unmakeable.Add(member);
    }

    public override string ToString() =>
        $$"""
            {{ApiWriter.Head}}
            static unsafe class {{Name}}{
            public static void Register(ScriptRegistry r){
            {{registration}}}
            {{wrappers}}}

            """;
}
