using Stage;

namespace LuaRuntime;

/// <summary>Recognises the metatables of vectors, rotations and colours in one state.</summary>
internal sealed class VectorClasses
{
    private static readonly Type[] Types =
    [
        typeof(Vector2),
        typeof(Vector3),
        typeof(Vector4),
        typeof(Quaternion),
        typeof(Color),
    ];

    private readonly nint[] classes = new nint[Types.Length];
    private readonly int[] partNames = new int[8];

    public VectorClasses(Prelude prelude)
    {
        using ScriptResults tables = prelude.Ask(PreludeFunction.VectorClasses, Types.Length);
        for (int i = 0; i < classes.Length; i++)
            classes[i] = Interpreter.ToPointer(tables.Stack, tables.First + i);
        for (int i = 0; i < partNames.Length; i++)
        {
            Interpreter.Push(tables.Stack, "xyzwrgba"u8.Slice(i, 1));
            partNames[i] = Interpreter.Hold(tables.Stack, Interpreter.Registry);
        }
    }

    /// <summary>The registry indices of the field names of a vector or a colour, in order.</summary>
    public ReadOnlySpan<int> PartNames(bool ofColor) => partNames.AsSpan(ofColor ? 4 : 0, 4);

    /// <summary>The vector type that a table stands for, or null for any other table.</summary>
    public Type? TypeOf(nint stack, int position)
    {
        if (Interpreter.GetMetatable(stack, position) == 0)
            return null;
        int kind = Array.IndexOf(classes, Interpreter.ToPointer(stack, -1));
        Interpreter.Pop(stack);
        return kind < 0 ? null : Types[kind];
    }
}

/// <summary>
/// Vectors, rotations and colours are Lua tables with their own metatables. Any table with the same fields is accepted
/// too, and a shorter vector, whose missing parts are 0.
/// </summary>
internal abstract class VectorConversion<T>(PreludeFunction maker, int size) : Conversion<T>
{
    public override string Name => typeof(T).Name;
    protected abstract T From(ReadOnlySpan<float> parts);
    protected abstract void To(T value, Span<float> parts);

    public override bool Fits(nint stack, int position) =>
        Interpreter.Kind(stack, position) == LuaKind.Table
        && LuaState.Of(stack).Vectors.TypeOf(stack, position) == typeof(T);

    public override bool Read(nint stack, int position, out T value)
    {
        Span<float> parts = stackalloc float[4];
        value = default!;
        if (Interpreter.Kind(stack, position) != LuaKind.Table)
            return false;
        position = Interpreter.Absolute(stack, position);
        bool isColor = maker == PreludeFunction.Color;
        ReadOnlySpan<int> names = LuaState.Of(stack).Vectors.PartNames(isColor);
        for (int i = 0; i < size; i++)
        {
            Interpreter.RawGet(stack, Interpreter.Registry, names[i]);
            Interpreter.RawGet(stack, position);
            double part = Interpreter.ToNumber(stack, -1);
            bool isMissing = part == 0 && Interpreter.IsNumber(stack, -1) == 0;
            Interpreter.Pop(stack);
            if (isMissing && !MayLack(stack, position, i))
                return false;
            parts[i] =
                !isMissing ? (float)part
                : isColor ? 1f
                : 0f;
        }
        value = From(parts);
        return true;
    }

    public override void Push(nint stack, T value)
    {
        Span<float> parts = stackalloc float[4];
        To(value, parts);
        Interpreter.RawGet(stack, Interpreter.Registry, LuaState.Of(stack).Prelude[maker]);
        for (int i = 0; i < size; i++)
            Interpreter.Push(stack, parts[i]);
        Prelude.Convert(stack, size, 1);
    }

    /// <summary>
    /// An opaque colour may leave out its alpha. Only a real vector may be shorter, so that a misspelt field of a table
    /// stays an error.
    /// </summary>
    private bool MayLack(nint stack, int position, int part) =>
        maker switch
        {
            PreludeFunction.Color => part == 3,
            PreludeFunction.Quaternion => false,
            _ => LuaState.Of(stack).Vectors.TypeOf(stack, position) is { } given
                && (given == typeof(Vector2) && part >= 2 || given == typeof(Vector3) && part == 3),
        };
}

internal sealed class Vector2Conversion() : VectorConversion<Vector2>(PreludeFunction.Vector2, 2)
{
    protected override Vector2 From(ReadOnlySpan<float> p) => new(p[0], p[1]);

    protected override void To(Vector2 v, Span<float> p)
    {
        p[0] = v.X;
        p[1] = v.Y;
    }
}

internal sealed class Vector3Conversion() : VectorConversion<Vector3>(PreludeFunction.Vector3, 3)
{
    protected override Vector3 From(ReadOnlySpan<float> p) => new(p[0], p[1], p[2]);

    protected override void To(Vector3 v, Span<float> p)
    {
        p[0] = v.X;
        p[1] = v.Y;
        p[2] = v.Z;
    }
}

internal sealed class Vector4Conversion() : VectorConversion<Vector4>(PreludeFunction.Vector4, 4)
{
    protected override Vector4 From(ReadOnlySpan<float> p) => new(p[0], p[1], p[2], p[3]);

    protected override void To(Vector4 v, Span<float> p)
    {
        p[0] = v.X;
        p[1] = v.Y;
        p[2] = v.Z;
        p[3] = v.W;
    }
}

internal sealed class QuaternionConversion() : VectorConversion<Quaternion>(PreludeFunction.Quaternion, 4)
{
    protected override Quaternion From(ReadOnlySpan<float> p) => new(p[0], p[1], p[2], p[3]);

    protected override void To(Quaternion v, Span<float> p)
    {
        p[0] = v.X;
        p[1] = v.Y;
        p[2] = v.Z;
        p[3] = v.W;
    }
}

internal sealed class ColorConversion() : VectorConversion<Color>(PreludeFunction.Color, 4)
{
    public override bool Fits(nint stack, int position) =>
        base.Fits(stack, position) || LuaState.Of(stack).Objects.At(stack, position) is Color32;

    public override bool Read(nint stack, int position, out Color value)
    {
        if (LuaState.Of(stack).Objects.At(stack, position) is not Color32 bytes)
            return base.Read(stack, position, out value);
        value = bytes;
        return true;
    }

    protected override Color From(ReadOnlySpan<float> p) => new(p[0], p[1], p[2], p[3]);

    protected override void To(Color v, Span<float> p)
    {
        p[0] = v.R;
        p[1] = v.G;
        p[2] = v.B;
        p[3] = v.A;
    }
}

/// <summary>A colour of bytes is an object in scripts, but a plain colour serves as well.</summary>
internal sealed class Color32Conversion : StructureConversion<Color32>
{
    public override bool Fits(nint stack, int position) => Conversion<Color>.Of.Fits(stack, position);

    public override bool Read(nint stack, int position, out Color32 value)
    {
        if (Interpreter.Kind(stack, position) != LuaKind.Table)
            return base.Read(stack, position, out value);
        bool isRead = Conversion<Color>.Of.Read(stack, position, out Color color);
        value = color;
        return isRead;
    }
}
