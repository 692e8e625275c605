using System.Collections.Immutable;
using System.Linq;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.CSharp.Syntax;
using Microsoft.CodeAnalysis.Diagnostics;

namespace Generator;

/// <summary>
/// Reports mutable static state that does not say how long it lives. Such state would leak from one host into the next.
/// A read-only collection that starts empty counts as mutable; one that starts filled is taken for a lookup table.
/// </summary>
[DiagnosticAnalyzer(LanguageNames.CSharp)]
public sealed class StaticStateAnalyzer : DiagnosticAnalyzer
{
    private static readonly DiagnosticDescriptor Rule = new(
        "STAGE002",
        "Static state has no lifetime",
        "{0} is mutable static state; mark it [PerHost], or [PerProcess] if it may outlive a host",
        "Stage",
        DiagnosticSeverity.Error,
        true
    );

    private static readonly string[] Lifetimes = ["PerHostAttribute", "PerProcessAttribute", "ThreadStaticAttribute"];

    public override ImmutableArray<DiagnosticDescriptor> SupportedDiagnostics => ImmutableArray.Create(Rule);

    public override void Initialize(AnalysisContext context)
    {
        context.ConfigureGeneratedCodeAnalysis(GeneratedCodeAnalysisFlags.None);
        context.EnableConcurrentExecution();
        context.RegisterSymbolAction(Check, SymbolKind.Field, SymbolKind.Property, SymbolKind.Event);
    }

    internal static bool StartsEmpty(ExpressionSyntax? initial) =>
        initial
            is CollectionExpressionSyntax { Elements.Count: 0 }
                or BaseObjectCreationExpressionSyntax { Initializer: null };

    private static void Check(SymbolAnalysisContext context)
    {
        ISymbol member = context.Symbol;
        if (!member.IsStatic || member.DeclaringSyntaxReferences.IsEmpty)
            return;
        if (member.GetAttributes().Any(attribute => Lifetimes.Contains(attribute.AttributeClass?.Name)))
            return;
        if (IsMutable(member, member.DeclaringSyntaxReferences[0].GetSyntax(context.CancellationToken)))
            context.ReportDiagnostic(Diagnostic.Create(Rule, member.Locations[0], member.Name));
    }

    private static bool IsMutable(ISymbol member, SyntaxNode node) =>
        (member, node) switch
        {
            (IFieldSymbol { IsConst: false } field, VariableDeclaratorSyntax variable) => !field.IsReadOnly
                || IsEmptyCollection(field.Type, variable.Initializer),
            (IPropertySymbol property, PropertyDeclarationSyntax declaration) when HasBackingField(property) =>
                !property.IsReadOnly
                    || declaration.Initializer is null
                    || IsEmptyCollection(property.Type, declaration.Initializer),
            (IEventSymbol, VariableDeclaratorSyntax) => true,
            _ => false,
        };

    private static bool HasBackingField(IPropertySymbol property) =>
        property
            .ContainingType.GetMembers()
            .OfType<IFieldSymbol>()
            .Any(field => SymbolEqualityComparer.Default.Equals(field.AssociatedSymbol, property));

    private static bool IsEmptyCollection(ITypeSymbol type, EqualsValueClauseSyntax? initializer) =>
        StartsEmpty(initializer?.Value) && type.IsReferenceType && !type.GetMembers("Clear").IsEmpty;
}
