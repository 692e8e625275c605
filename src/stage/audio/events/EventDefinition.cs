using Stage;
using Stage.Audio;
using Stage.Content;

namespace StageAudio;

/// <summary>
/// What a bank says about one event. The packer and the bank loader both parse it here, so what packs also loads.
/// </summary>
internal sealed class EventDefinition
{
    /// <summary>A curve that maps one of the event's parameters to a factor.</summary>
    public readonly record struct Modulation(int Parameter, AnimationCurve Curve);

    /// <summary>Sounds of which each start plays one. An event plays all its layers together.</summary>
    public sealed class Layer
    {
        public Sound[] Sounds = [];
        public float Volume = 1f;

        /// <summary>The range from which each start picks a pitch.</summary>
        public Vector2 Pitch = new(1f, 1f);
        public Modulation[] VolumeBy = [];
        public Modulation[] PitchBy = [];
    }

    /// <exception cref="ContentException">The description is invalid.</exception>
    public EventDefinition(ContentValue written, Func<ContentValue, Sound> findSound)
    {
        ContentRecord fields = Record(written);
        ContentRecord parameters = fields.Find("Parameters") is { } given ? Record(given) : [];
        ParameterNames = [.. parameters.Select(parameter => parameter.Name)];
        ParameterDefaults = [.. parameters.Select(parameter => Read<float>(parameter.Value))];
        ContentRecord own = [];
        foreach (var (name, value) in fields)
            switch (name)
            {
                case "Parameters":
                    break;
                case "Loop":
                    Loop = Read<bool>(value);
                    break;
                case "FadeIn":
                    FadeIn = ReadAmount(value);
                    break;
                case "FadeOut":
                    FadeOut = ReadAmount(value);
                    break;
                case "Distance":
                    Distance = ReadRange(value);
                    break;
                case "Layers":
                    Layers.AddRange(List(value).Select(layer => ReadLayer(Record(layer), layer.Line, findSound)));
                    break;
                default:
                    own.Add((name, value));
                    break;
            }
        if (own.Count > 0 || Layers.Count == 0)
            Layers.Add(ReadLayer(own, written.Line, findSound));
    }

    public bool Loop { get; }
    public float FadeIn { get; }
    public float FadeOut { get; }

    /// <summary>The minimum and maximum distance, or null for a 2D event.</summary>
    public Vector2? Distance { get; }
    public string[] ParameterNames { get; }
    public float[] ParameterDefaults { get; }
    public List<Layer> Layers { get; } = [];

    private Layer ReadLayer(ContentRecord fields, int line, Func<ContentValue, Sound> findSound)
    {
        Layer layer = new();
        foreach (var (name, value) in fields)
            switch (name)
            {
                case "Sounds":
                    layer.Sounds = [.. List(value).Select(findSound)];
                    break;
                case "Volume":
                    layer.Volume = ReadAmount(value);
                    break;
                case "Pitch":
                    layer.Pitch = ReadRange(value);
                    break;
                case "VolumeBy":
                    layer.VolumeBy = ReadModulations(value);
                    break;
                case "PitchBy":
                    layer.PitchBy = ReadModulations(value);
                    break;
                default:
                    throw new ContentException($"An event has no field \"{name}\" here.", value.Line);
            }
        return layer.Sounds.Length > 0 ? layer : throw new ContentException("\"Sounds\" are missing.", line);
    }

    private Modulation[] ReadModulations(ContentValue written) =>
        [
            .. Record(written)
                .Select(curve =>
                    Array.IndexOf(ParameterNames, curve.Name) is >= 0 and var index && Record(curve.Value).Count > 0
                        ? new Modulation(index, Read<AnimationCurve>(curve.Value))
                        : throw new ContentException(
                            $"\"{curve.Name}\" must be one of the event's \"Parameters\" and have a curve.",
                            curve.Value.Line
                        )
                ),
        ];

    private static float ReadAmount(ContentValue value) =>
        Read<float>(value) is >= 0f and < float.PositiveInfinity and var amount
            ? amount
            : throw new ContentException("This number must be finite and not negative.", value.Line);

    /// <summary>Reads [lowest, highest], or a single number that stands for both.</summary>
    private static Vector2 ReadRange(ContentValue value)
    {
        float[] ends = [.. (value.Data as ContentValue[] ?? [value, value]).Select(ReadAmount)];
        return ends is [var low, var high] && low <= high && high > 0f
            ? new(low, high)
            : throw new ContentException("A range is [lowest, highest], and its highest is above 0.", value.Line);
    }

    // These types contain no references to assets, so no resolver is needed.
    private static T Read<T>(ContentValue value) => (T)ValueReader.Read(value, typeof(T), null!)!;

    private static ContentRecord Record(ContentValue value) =>
        value.Data as ContentRecord ?? throw new ContentException("A record { … } belongs here.", value.Line);

    private static ContentValue[] List(ContentValue value) =>
        value.Data as ContentValue[] ?? throw new ContentException("A list [ … ] belongs here.", value.Line);
}
