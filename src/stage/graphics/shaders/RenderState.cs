using System.Globalization;

namespace Stage.Graphics;

public enum CullMode
{
    Off,
    Front,
    Back,
}

public enum BlendFactor
{
    Zero,
    One,
    DstColor,
    SrcColor,
    OneMinusDstColor,
    SrcAlpha,
    OneMinusSrcColor,
    DstAlpha,
    OneMinusDstAlpha,
    SrcAlphaSaturate,
    OneMinusSrcAlpha,
}

public enum Comparison
{
    Disabled,
    Never,
    Less,
    Equal,
    LessEqual,
    Greater,
    NotEqual,
    GreaterEqual,
    Always,
}

public enum StencilAction
{
    Keep,
    Zero,
    Replace,
    IncreaseClamped,
    DecreaseClamped,
    Invert,
    IncreaseWrapped,
    DecreaseWrapped,
}

/// <summary>
/// The stencil state of a draw. The test compares (reference &amp; read mask) with (stored &amp; read mask).
/// </summary>
public readonly record struct StencilState(
    int Reference,
    Comparison Compare = Comparison.Always,
    StencilAction Pass = StencilAction.Keep,
    int ReadMask = 255,
    int WriteMask = 255,
    StencilAction Fail = StencilAction.Keep,
    StencilAction DepthFail = StencilAction.Keep
);

/// <summary>The fixed-function state of a draw: culling, depth, blending and stencil.</summary>
internal readonly record struct RenderState(
    CullMode Cull,
    Comparison DepthTest,
    bool DepthWrite,
    BlendFactor Source,
    BlendFactor Destination,
    BlendFactor SourceAlpha,
    BlendFactor DestinationAlpha,
    int ColorMask,
    float OffsetFactor,
    float OffsetUnits,
    StencilState? Stencil
);

/// <summary>
/// The render state that a shader pass declares. A value that begins with "_" names a material property.
/// </summary>
internal sealed class PassStates
{
    private readonly record struct Setting(float Number, int Property)
    {
        public float For(SceneMaterial material) => Property == 0 ? Number : material.GetFloat(Property);
    }

    private Setting cull = new((float)CullMode.Back, 0);
    private Setting test = new((float)Comparison.LessEqual, 0);
    private Setting write = new(1, 0);
    private Setting mask = new(15, 0);
    private Setting[] blend = [new(1, 0), new(0, 0), new(1, 0), new(0, 0)];
    private Setting[] offset = [default, default];
    private Setting[]? stencil;

    private static readonly Dictionary<string, string> Blends = new()
    {
        ["alpha"] = "SrcAlpha,OneMinusSrcAlpha,One,OneMinusSrcAlpha",
        ["premultiplied"] = "One,OneMinusSrcAlpha",
        ["add"] = "SrcAlpha,One,Zero,One",
        ["multiply"] = "DstColor,Zero,Zero,One",
        ["off"] = "One,Zero",
    };

    /// <summary>Parses one "name=value" of a pass line.</summary>
    public void Read(string name, string value)
    {
        switch (name)
        {
            case "cull":
                cull = One<CullMode>(value);
                break;
            case "test":
                test = One<Comparison>(value);
                break;
            case "write":
                write = value is "on" or "off" ? new(value == "on" ? 1 : 0, 0) : Number(value);
                break;
            case "mask":
                mask =
                    value is "0" || value[0] == '_'
                        ? Number(value)
                        : new("RGBA".Select((c, i) => value.Contains(c) ? 1 << i : 0).Sum(), 0);
                break;
            case "offset":
                offset = value.Split(',').Select(Number).ToArray();
                break;
            case "blend":
                blend = (Blends.GetValueOrDefault(value) ?? value).Split(',').Select(One<BlendFactor>).ToArray();
                if (blend.Length == 2)
                    blend = [.. blend, .. blend];
                if (blend.Length != 4)
                    throw new FormatException($"\"{value}\" are not two or four blend factors.");
                break;
            case "stencil": // reference, comparison, action on pass, read mask, write mask
                string[] parts = value.Split(',');
                stencil =
                [
                    Number(parts[0]),
                    One<Comparison>(parts.ElementAtOrDefault(1) ?? "Always"),
                    One<StencilAction>(parts.ElementAtOrDefault(2) ?? "Keep"),
                    Number(parts.ElementAtOrDefault(3) ?? "255"),
                    Number(parts.ElementAtOrDefault(4) ?? "255"),
                ];
                break;
            default:
                throw new FormatException($"A pass has no state \"{name}\".");
        }
    }

    private static Setting One<T>(string value)
        where T : struct, Enum =>
        value[0] == '_' ? Number(value)
        : Enum.TryParse(value, true, out T found) ? new(Convert.ToSingle(found, CultureInfo.InvariantCulture), 0)
        : throw new FormatException($"\"{value}\" is no {typeof(T).Name}.");

    private static Setting Number(string value) =>
        value[0] == '_' ? new(0, Shader.PropertyToId(value)) : new(float.Parse(value, CultureInfo.InvariantCulture), 0);

    public RenderState For(SceneMaterial material)
    {
        StencilState? state = material.Stencil;
        if (state is null && stencil is not null)
        {
            int At(int i) => (int)stencil[i].For(material);
            state = new(At(0), (Comparison)At(1), (StencilAction)At(2), At(3), At(4));
        }
        BlendFactor Factor(int i) => (BlendFactor)(int)blend[i].For(material);
        return new(
            (CullMode)(int)cull.For(material),
            (Comparison)(int)test.For(material),
            write.For(material) != 0f,
            Factor(0),
            Factor(1),
            Factor(2),
            Factor(3),
            (int)mask.For(material) & material.ColorMask,
            offset[0].For(material),
            offset[^1].For(material),
            state
        );
    }
}
