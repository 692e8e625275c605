using System.Collections.Generic;
using System.Linq;
using System.Text;
using Microsoft.CodeAnalysis;

namespace Generator;

/// <summary>
/// Builds the generated class that holds the wrappers of one type, and offers the code fragments that all wrappers
/// share. The fragments are kept short because there are thousands of wrappers.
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

    /// <summary>The base class that scripts see. Value types have none.</summary>
    public INamedTypeSymbol? Base { get; set; }

    // What has been wrapped, for the reference of the script API.
    public List<(string Name, ISymbol Member, ITypeSymbol Type, bool IsWritable)> Variables { get; } = [];
    public List<(string Name, List<Overload> Overloads)> Functions { get; } = [];

    /// <summary>Members that the registry lists and the class does not have.</summary>
    public List<string> Missing { get; } = [];

    /// <summary>Overloads that are never chosen, because another one fits all their calls.</summary>
    public List<string> Unreachable { get; } = [];

    /// <summary>Members that take a callback of a type that the registry does not list.</summary>
    public List<string> Unmakeable { get; } = [];

    /// <summary>Adds a wrapper and returns the expression for its address.</summary>
    public string Wrapper(string name, string body)
    {
        wrappers.Append("static int ").Append(name).Append("(nint L){").Append(body).Append("}\n");
        return "&" + name;
    }

    /// <summary>Adds a call to the script registry.</summary>
    public void Register(string call) => registration.Append("r.").Append(call).Append(";\n");

    public string Code(ITypeSymbol of) => context.Types.Code(of);

    /// <summary>The expression that reads the receiver, typed as the class that declares the member.</summary>
    public string Object(INamedTypeSymbol declaring, string member) =>
        type.IsValueType ? $"Value<{Code(type)}>(L,\"{member}\")" : $"Self<{Code(declaring)}>(L,\"{member}\")";

    /// <summary>The expression that tests whether an argument fits, for choosing an overload.</summary>
    public string Test(ITypeSymbol of, int position) =>
        context.Callbacks.NameOf(of) is { } callback
            ? $"(IsFunction(L,{position})||Callbacks.Check_{callback}(L,{position}))"
            : $"Is<{Code(of)}>(L,{position})";

    /// <summary>
    /// Members of the platform refuse nil for non-nullable parameters: a stored null would fail frames later, far from
    /// the script that passed it. The client's own members deal with nil themselves.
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
