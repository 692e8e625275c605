using System.Collections.Frozen;

namespace Stage;

/// <summary>The axes of a game pad. A stick reads from -1 to 1, up and right positive; a trigger from 0 to 1.</summary>
public enum PadAxis
{
    LeftX,
    LeftY,
    RightX,
    RightY,
    LeftTrigger,
    RightTrigger,
}

/// <summary>The connected game pads and their axes. A pad keeps its number when another one is unplugged.</summary>
internal sealed class PadState
{
    public const int MostPads = 8;
    public const int ButtonCount = KeyCode.Pad1South - KeyCode.PadSouth;

    /// <summary>Stands for whichever pad is deflected most.</summary>
    public const int AnyPad = -1;

    /// <summary>A stick that nobody touches seldom rests exactly in its middle.</summary>
    private const float DeadZone = 0.2f;

    /// <summary>"Pad Left X" and so on for any pad, "Pad 2 Left X" for the second one.</summary>
    private static readonly FrozenDictionary<string, (int Pad, PadAxis Axis)> AxisNames = (
        from pad in Enumerable.Range(AnyPad, MostPads + 1)
        from axis in Enum.GetValues<PadAxis>()
        let side = axis is PadAxis.LeftX or PadAxis.LeftY or PadAxis.LeftTrigger ? "Left" : "Right"
        let owner = pad == AnyPad ? "Pad" : $"Pad {pad + 1}"
        select KeyValuePair.Create($"{owner} {side} {axis.ToString()[side.Length..]}", (pad, axis))
    ).ToFrozenDictionary(StringComparer.Ordinal);

    private readonly float[,] axes = new float[MostPads, Enum.GetValues<PadAxis>().Length];
    private readonly string[] names = [.. Enumerable.Repeat("", MostPads)];

    /// <summary>An unplugged pad has the name "". The last name is that of a connected one.</summary>
    public string[] Names => names[..(Array.FindLastIndex(names, name => name.Length > 0) + 1)];

    /// <summary>The key that stands for the same button of any pad.</summary>
    public static KeyCode OnAnyPad(KeyCode key) => KeyCode.PadSouth + (key - KeyCode.PadSouth) % ButtonCount;

    public void Connect(int pad, string name) => names[pad] = name;

    public void Set(int pad, PadAxis axis, float value) => axes[pad, (int)axis] = value;

    public void Release(int pad)
    {
        for (int axis = 0; axis < axes.GetLength(1); axis++)
            axes[pad, axis] = 0f;
    }

    /// <summary>The sticks of whichever pads are deflected most.</summary>
    public (Vector2 Left, Vector2 Right) Sticks =>
        (
            new(Read(AnyPad, PadAxis.LeftX), Read(AnyPad, PadAxis.LeftY)),
            new(Read(AnyPad, PadAxis.RightX), Read(AnyPad, PadAxis.RightY))
        );

    public bool TryRead(string name, out float value)
    {
        bool isKnown = AxisNames.TryGetValue(name, out var found);
        value = isKnown ? Read(found.Pad, found.Axis) : 0f;
        return isKnown;
    }

    public float Read(int pad, PadAxis axis)
    {
        if (pad != AnyPad)
            return ReadOne(pad, axis);
        float most = 0f;
        for (pad = 0; pad < MostPads; pad++)
            if (ReadOne(pad, axis) is var value && MathF.Abs(value) > MathF.Abs(most))
                most = value;
        return most;
    }

    private float ReadOne(int pad, PadAxis axis)
    {
        float value = axes[pad, (int)axis];
        if (axis >= PadAxis.LeftTrigger)
            return value;
        float length = new Vector2(value, axes[pad, (int)axis ^ 1]).Length;
        return length <= DeadZone ? 0f : value / length * MathF.Min((length - DeadZone) / (1f - DeadZone), 1f);
    }
}
