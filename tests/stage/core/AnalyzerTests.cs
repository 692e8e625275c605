using Generator;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.CSharp;
using Microsoft.CodeAnalysis.Diagnostics;
using Microsoft.CodeAnalysis.Text;

namespace Stage.Tests;

public sealed partial class AnalyzerTests
{
    private static readonly MetadataReference[] References =
    [
        MetadataReference.CreateFromFile(typeof(object).Assembly.Location),
        MetadataReference.CreateFromFile(System.Reflection.Assembly.Load("System.Runtime").Location),
        MetadataReference.CreateFromFile(typeof(StageObject).Assembly.Location),
    ];

    [PerHost]
    private static int number = 7;

    [PerHost]
    private static readonly List<int> Numbers = [];

    [Theory]
    [InlineData("bool F(Camera c) => c is null;", "STAGE001")]
    [InlineData("bool F(Camera c) => c is not null;", "STAGE001")]
    [InlineData("bool F(Camera c) => c is { };", "STAGE001")]
    [InlineData("string F(Camera c) => c?.Name;", "STAGE001")]
    [InlineData("Camera F(Camera c) => c ?? Camera.Main;", "STAGE001")]
    [InlineData("void F(Camera c) => c ??= Camera.Main;", "STAGE001")]
    [InlineData("bool F<T>(T c) where T : Component => c is null;", "STAGE001")]
    [InlineData("bool F(Camera c, string s) => c == null || s is null;", "")]
    [InlineData("static int count;", "STAGE002")]
    [InlineData("static int Count { get; set; }", "STAGE002")]
    [InlineData("static event System.Action Changed;", "STAGE002")]
    [InlineData("static readonly List<int> All = [];", "STAGE002")]
    [InlineData("static readonly List<int> Table = [1]; const int One = 1; static int Two => 2;", "")]
    [InlineData("[PerHost] static int count; [PerProcess] static int made;", "")]
    public async Task Null_tests_that_miss_destroyed_objects_and_unmarked_static_state_are_errors(
        string member,
        string rule
    )
    {
        SyntaxTree tree = CSharpSyntaxTree.ParseText(
            $"using System.Collections.Generic; using Stage; class C {{ {member} }}"
        );
        var found = await CSharpCompilation
            .Create("Sample", [tree], References, new(OutputKind.DynamicallyLinkedLibrary))
            .WithAnalyzers([new StageNullAnalyzer(), new StaticStateAnalyzer()])
            .GetAllDiagnosticsAsync();
        Assert.Equal(
            rule,
            string.Join(' ', found.Where(d => d.Severity == DiagnosticSeverity.Error).Select(d => d.Id))
        );
    }

    [Theory]
    [InlineData("class Behaviour\n w Enabled", "")]
    [InlineData("class Lamp *", "Lamp does not exist.")]
    [InlineData("class Behaviour\n f Glow\n r Colour", "Behaviour lacks Glow, Colour")]
    [InlineData("class Behaviour\n w IsActiveAndEnabled", "Behaviour lacks IsActiveAndEnabled (setter)")]
    [InlineData("callback 1 Glowed", "The callback type Glowed does not exist.")]
    [InlineData("shortcuts Glowing", "The class of shortcuts Glowing does not exist.")]
    public void What_the_script_registry_lists_and_the_code_lacks_is_an_error(string entry, string error)
    {
        IEnumerable<Diagnostic> found = CSharpGeneratorDriver
            .Create([new ScriptApiGenerator().AsSourceGenerator()], [new Registry("module Stage\n" + entry)])
            .RunGenerators(CSharpCompilation.Create("Sample", references: References))
            .GetRunResult()
            .Diagnostics;
        Assert.Equal(error, string.Join(' ', found.Select(one => one.GetMessage())));
        Assert.All(found, one => Assert.Equal(DiagnosticSeverity.Error, one.Severity));
    }

    [Fact]
    public void Per_host_state_has_its_initial_value_again_when_the_host_ends()
    {
        using (new Running())
            Numbers.Add(++number);
        Assert.Equal((7, 0), (number, Numbers.Count));
    }

    private sealed class Running : global::Tests.HostTest;

    private sealed class Registry(string text) : AdditionalText
    {
        public override string Path => "registry.txt";

        public override SourceText GetText(CancellationToken cancellationToken = default) => SourceText.From(text);
    }
}
