/*
 * Rewrites the fields of a state machine in place, so that transitions refer to states and
 * parameters by index, and then packs the same fields. Compile handles the parameters first,
 * because the conditions in each layer are resolved against their order. CompileLayer then gathers
 * the names of the states before it touches the transitions, which may point to states further
 * down the list. Override controllers are packed with their fields as written.
 */
using System.Globalization;
using System.Text.RegularExpressions;
using Stage;
using Stage.Animation;
using Stage.Content;

namespace Packer;

/// <summary>
/// Compiles a state machine: it checks the names of states and parameters, and turns them into indices.
/// </summary>
internal static partial class ControllerCompiler
{
    private static readonly string[] Operators = ["==", "!=", "<", "<=", ">", ">="]; // In the order of Comparison.

    public static IEnumerable<PackedAsset> Compile(AssetCompiler compiler, SourceFile source, ContentRecord fields)
    {
        ContentRecord parameters = [];
        if (fields.Find("Parameters") is { } written)
        {
            parameters = ObjectSource.Record(written, "\"Parameters\"");
            // The field becomes an array, while the local record keeps the names in the same
            // order. An index found in the record is therefore valid in the packed array.
            written.Data = parameters.Select(parameter => Parameter(parameter.Name, parameter.Value)).ToArray();
        }
        foreach (ContentValue layer in List(fields, "Layers"))
            CompileLayer(layer, parameters);
        return [AssetCompiler.Pack(source, typeof(AnimatorController), fields, [])];
    }

    public static IEnumerable<PackedAsset> Overrides(AssetCompiler compiler, SourceFile source, ContentRecord fields) =>
        [AssetCompiler.Pack(source, typeof(AnimatorOverrideController), fields, [])];

    private static ContentValue Parameter(string name, ContentValue value)
    {
        // The written form decides the type: 0.0 is a float, 0 an integer. The initial value is a
        // double in each case, so true becomes 1 and a trigger starts at 0.
        var (type, initial) = value.Data switch
        {
            double number => (AnimatorParameterType.Float, number),
            long whole => (AnimatorParameterType.Int, whole),
            bool flag => (AnimatorParameterType.Bool, flag ? 1 : 0),
            "Trigger" => (AnimatorParameterType.Trigger, 0.0),
            _ => throw new ContentException("A parameter is 0.0, 0, false or \"Trigger\".", value.Line),
        };
        return new(Written.Record(("Name", name), ("Type", (long)type), ("Default", initial)));
    }

    private static void CompileLayer(ContentValue value, ContentRecord parameters)
    {
        ContentRecord layer = ObjectSource.Record(value, "A layer");
        List<string> states = [];
        foreach (ContentValue state in List(layer, "States"))
        {
            string? name = ObjectSource.Record(state, "A state").Read<string?>("Name", null);
            // Transitions find states by name, so a repeated name would make the later state
            // unreachable for them.
            if (string.IsNullOrEmpty(name) || states.Contains(name))
                throw new ContentException("Each state of a layer needs a \"Name\" of its own.", state.Line);
            states.Add(name);
        }
        if (states.Count == 0)
            throw new ContentException("A layer needs \"States\".", value.Line);
        foreach (ContentValue item in List(layer, "Transitions"))
        {
            ContentRecord transition = ObjectSource.Record(item, "A transition");
            // "From" may be missing, and then the transition is packed without one; "To" is
            // required.
            if (transition.Find("From") is { } from)
                ToIndex(from, states);
            ToIndex(
                transition.Find("To") ?? throw new ContentException("A transition needs \"To\".", item.Line),
                states
            );
            ContentValue[] conditions = List(transition, "When");
            // A transition must have something that sets it off: at least one condition, or an
            // exit time.
            if (conditions.Length == 0 && transition.Find("ExitTime") is null)
                throw new ContentException("A transition needs \"When\" or \"ExitTime\".", item.Line);
            foreach (ContentValue condition in conditions)
                CompileCondition(condition, parameters);
        }
    }

    /// <summary>
    /// The name is overwritten by its index within this layer, so this must run only once per
    /// value. On failure nothing has been assigned yet, and the message still shows the name.
    /// </summary>
    private static void ToIndex(ContentValue name, List<string> states) =>
        name.Data = states.IndexOf(ObjectSource.Text(name)) is >= 0 and var index
            ? (long)index
            : throw new ContentException($"This layer has no state \"{name.Data}\".", name.Line);

    private static void CompileCondition(ContentValue value, ContentRecord parameters)
    {
        string text = ObjectSource.Text(value).Trim();
        bool isNegated = text.StartsWith('!');
        // These defaults serve the short forms: "Run" means Run != 0 and "!Run" means Run == 0.
        var (name, comparison, number) = (text.TrimStart('!'), isNegated ? Comparison.Equal : Comparison.NotEqual, 0.0);
        // "Speed >= 2" gives the name "Speed", the operator at index 5 and the number 2. The name
        // keeps a leading "!" here, so negating a comparison ends in the error below unless a
        // parameter is really called that.
        if (ComparisonForm().Match(text) is { Success: true, Groups: var parts })
        {
            name = parts[1].Value;
            comparison = (Comparison)Array.IndexOf(Operators, parts[2].Value);
            // The invariant culture keeps the point a decimal separator on every machine.
            number = double.Parse(parts[3].Value, CultureInfo.InvariantCulture);
            // Fractions are compared with parameters that are set as floats.
            number = double.IsInteger(number) ? number : (float)number;
        }
        int parameter = parameters.FindIndex(candidate => candidate.Name == name);
        if (parameter < 0)
            throw new ContentException(
                $"\"{text}\" is not a parameter, \"!Parameter\" or \"Parameter < 1\".",
                value.Line
            );
        value.Data = Written.Record(
            ("Parameter", (long)parameter),
            ("Comparison", (long)comparison),
            ("Value", number)
        );
    }

    private static ContentValue[] List(ContentRecord record, string field) =>
        record.Find(field) is { } value ? ObjectSource.List(value, $"\"{field}\"") : [];

    /// <summary>
    /// The lazy first group leaves spaces before the operator out of the name. Numbers need a digit
    /// before the point and have no exponent; a text that does not match is looked up whole as a
    /// parameter.
    /// </summary>
    [GeneratedRegex(@"^(.+?)\s*(==|!=|<=|>=|<|>)\s*(-?[0-9]+(?:\.[0-9]+)?)$")]
    private static partial Regex ComparisonForm();
}
