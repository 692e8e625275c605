using System.Collections.Generic;
using System.IO;
using System.Linq;
using System.Text;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.Text;

namespace Generator;

/// <summary>
/// Writes the wrappers through which scripts call the client, from "registry.txt" and the public members of the
/// referenced assemblies. The project's own sources are no input, so editing them does not run the generator again.
/// </summary>
[Generator]
public sealed class ScriptApiGenerator : IIncrementalGenerator
{
    private static readonly DiagnosticDescriptor Lost = new(
        "STAGE010",
        "Listed member is missing or unusable",
        "{0}",
        "ScriptApi",
        DiagnosticSeverity.Error,
        true
    );

    public void Initialize(IncrementalGeneratorInitializationContext context)
    {
        IncrementalValuesProvider<string> registry = context
            .AdditionalTextsProvider.Where(file => Path.GetFileName(file.Path) == "registry.txt")
            .Select((file, stop) => file.GetText(stop)!.ToString());
        IncrementalValuesProvider<ApiWriter> files = registry
            .Combine(context.CompilationProvider.WithComparer(new SameReferences()))
            .Select((input, _) => new ApiWriter(RegistryFile.Parse(input.Left), input.Right));
        context.RegisterSourceOutput(
            files.SelectMany((all, _) => all.Sources),
            (output, file) => output.AddSource(file.Name, SourceText.From(file.Text, Encoding.UTF8))
        );
        context.RegisterSourceOutput(
            files,
            (output, all) =>
            {
                foreach (string text in all.Errors)
                    output.ReportDiagnostic(Diagnostic.Create(Lost, null, text));
            }
        );
    }

    private sealed class SameReferences : IEqualityComparer<Compilation>
    {
        public bool Equals(Compilation a, Compilation b) => a.ExternalReferences.SequenceEqual(b.ExternalReferences);

        public int GetHashCode(Compilation compilation) => compilation.ExternalReferences.Length;
    }
}
