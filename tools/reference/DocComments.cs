/*
 * Loads the XML files that lie beside the program and indexes their members by documentation ID.
 * Each query finds its member through the symbol's ID, and Text flattens the wanted element by way
 * of Part.
 */
using System.Text.RegularExpressions;
using System.Xml.Linq;
using Microsoft.CodeAnalysis;

namespace ApiReference;

/// <summary>The doc comments of some assemblies, as plain text on one line. A missing comment gives "".</summary>
internal sealed partial class DocComments(params string[] assemblies)
{
    /// <summary>
    /// Where several files describe the same ID, the first assembly in the list wins. Without
    /// DistinctBy, ToDictionary would throw.
    /// </summary>
    private readonly Dictionary<string, XElement> members = assemblies
        .SelectMany(name => XDocument.Load(Path.Combine(AppContext.BaseDirectory, name + ".xml")).Descendants("member"))
        .DistinctBy(NameOf)
        .ToDictionary(NameOf);

    public string Summary(ISymbol symbol) => Text(Find(symbol)?.Element("summary"));

    public string Returns(IMethodSymbol method) => Text(Find(method)?.Element("returns"));

    public string Of(IParameterSymbol parameter) =>
        Text(Find(parameter.ContainingSymbol)?.Elements("param").FirstOrDefault(p => NameOf(p) == parameter.Name));

    private static string NameOf(XElement element) => (string)element.Attribute("name")!;

    /// <summary>
    /// A constructed generic type or method is looked up by its definition, since the files
    /// describe nothing else.
    /// </summary>
    private XElement? Find(ISymbol symbol) =>
        members.GetValueOrDefault(symbol.OriginalDefinition.GetDocumentationCommentId() ?? "");

    private static string Text(XElement? element) =>
        element is null ? "" : Blanks().Replace(string.Concat(element.Nodes().Select(Part)), " ").Trim();

    /// <summary>
    /// Plain text gets "nil" for "null" and "Nil" for "Null". An empty element with an attribute,
    /// such as a reference, becomes the last name in that attribute, and other elements are
    /// flattened recursively.
    /// </summary>
    private static string Part(XNode node) =>
        node switch
        {
            XText text => NullOrQuoted()
                .Replace(text.Value, match => match.Value[0] == '"' ? match.Value : match.Value[0] + "il"),
            XElement { IsEmpty: true, FirstAttribute: { } target } => $"`{LastName().Match(target.Value).Groups[1]}`",
            XElement inner => string.Concat(inner.Nodes().Select(Part)),
            _ => "",
        };

    [GeneratedRegex(@"\s+")]
    private static partial Regex Blanks();

    /// <summary>
    /// The quoted form comes first, so that a null inside quotes is swallowed with them and stays
    /// as it is.
    /// </summary>
    [GeneratedRegex(@"""[^""]*""|\b[Nn]ull\b")]
    private static partial Regex NullOrQuoted();

    /// <summary>Finds "Emit" in "M:Stage.ParticleSystem.Emit(System.Int32)".</summary>
    [GeneratedRegex(@"(\w+)(`+\d+)?(\(|$)")]
    private static partial Regex LastName();
}
