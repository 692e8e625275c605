using System.Collections.Immutable;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.CSharp;
using Microsoft.CodeAnalysis.CSharp.Syntax;
using Microsoft.CodeAnalysis.Diagnostics;

namespace Generator;

/// <summary>
/// A destroyed stage object equals null only through its own operators. This reports null tests that bypass them.
/// </summary>
[DiagnosticAnalyzer(LanguageNames.CSharp)]
public sealed class StageNullAnalyzer : DiagnosticAnalyzer
{
    private static readonly DiagnosticDescriptor Rule = new(
        "STAGE001",
        "Null test misses destroyed objects",
        "{0} does not see that {1} was destroyed; compare with == null or != null",
        "Stage",
        DiagnosticSeverity.Error,
        true
    );

    public override ImmutableArray<DiagnosticDescriptor> SupportedDiagnostics => ImmutableArray.Create(Rule);

    public override void Initialize(AnalysisContext context)
    {
        context.ConfigureGeneratedCodeAnalysis(GeneratedCodeAnalysisFlags.None);
        context.EnableConcurrentExecution();
        context.RegisterCompilationStartAction(start =>
        {
            INamedTypeSymbol? root = start.Compilation.GetTypeByMetadataName("Stage.StageObject");
            if (root is null)
                return;
            start.RegisterSyntaxNodeAction(
                c => Check(c, root, ((ConditionalAccessExpressionSyntax)c.Node).Expression, "?."),
                SyntaxKind.ConditionalAccessExpression
            );
            start.RegisterSyntaxNodeAction(
                c => Check(c, root, ((BinaryExpressionSyntax)c.Node).Left, "??"),
                SyntaxKind.CoalesceExpression
            );
            start.RegisterSyntaxNodeAction(
                c => Check(c, root, ((AssignmentExpressionSyntax)c.Node).Left, "??="),
                SyntaxKind.CoalesceAssignmentExpression
            );
            start.RegisterSyntaxNodeAction(
                c =>
                {
                    var test = (IsPatternExpressionSyntax)c.Node;
                    PatternSyntax pattern = test.Pattern is UnaryPatternSyntax not ? not.Pattern : test.Pattern;
                    if (
                        pattern is ConstantPatternSyntax { Expression: LiteralExpressionSyntax literal }
                            && literal.IsKind(SyntaxKind.NullLiteralExpression)
                        || pattern
                            is RecursivePatternSyntax
                            {
                                Type: null,
                                PositionalPatternClause: null,
                                PropertyPatternClause.Subpatterns.Count: 0
                            }
                    )
                        Check(c, root, test.Expression, "This pattern");
                },
                SyntaxKind.IsPatternExpression
            );
        });
    }

    private static void Check(
        SyntaxNodeAnalysisContext context,
        INamedTypeSymbol root,
        ExpressionSyntax tested,
        string how
    )
    {
        ITypeSymbol? type = context.SemanticModel.GetTypeInfo(tested).Type;
        for (
            ITypeSymbol? at = type is ITypeParameterSymbol { ConstraintTypes.Length: > 0 } parameter
                ? parameter.ConstraintTypes[0]
                : type;
            at is not null;
            at = at.BaseType
        )
            if (SymbolEqualityComparer.Default.Equals(at, root))
            {
                context.ReportDiagnostic(Diagnostic.Create(Rule, context.Node.GetLocation(), how, type!.Name));
                return;
            }
    }
}
