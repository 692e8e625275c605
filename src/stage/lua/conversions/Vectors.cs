using Stage;

namespace LuaRuntime;

/// <summary>Vectors, rotations and colours are script tables of their own classes. Any table with the same fields is taken for one.</summary>
internal abstract class VectorConversion<T>(int size, bool isColor) : Conversion<T>
{
    public override string Name => typeof(T).Name;
    protected abstract int Maker(ClassLibrary library);
    protected abstract T From(ReadOnlySpan<float> parts);
    protected abstract void To(T value, Span<float> parts);

    public override bool Fits(nint stack, int position) =>
        Interpreter.Kind(stack, position) == LuaKind.Table && LuaState.Of(stack).Library.VectorType(stack, position) == typeof(T);

    public override bool Read(nint stack, int position, out T value)
    {
        Span<float> parts = stackalloc float[4];
        value = default!;
        if (Interpreter.Kind(stack, position) != LuaKind.Table) return false;
        if (position < 0) position += Interpreter.Top(stack) + 1;
        ReadOnlySpan<int> names = LuaState.Of(stack).Library.PartNames(isColor);
        for (int i = 0; i < size; i++)
        {
            Interpreter.RawGet(stack, Interpreter.Registry, names[i]);
            Interpreter.RawGet(stack, position);
            double part = Interpreter.ToNumber(stack, -1);
            bool isMissing = part == 0 && Interpreter.IsNumber(stack, -1) == 0;
            Interpreter.Pop(stack);
            // An opaque colour may leave out its alpha.
            if (isMissing && !(isColor && i == 3)) return false;
            parts[i] = isMissing ? 1f : (float)part;
        }
        value = From(parts);
        return true;
    }

    public override void Push(nint stack, T value)
    {
        Span<float> parts = stackalloc float[4];
        To(value, parts);
        Interpreter.RawGet(stack, Interpreter.Registry, Maker(LuaState.Of(stack).Library));
        for (int i = 0; i < size; i++) Interpreter.Push(stack, parts[i]);
        if (Interpreter.Call(stack, size, 1, 0) != 0) throw new OutOfMemoryException();
    }
}

internal sealed class Vector2Conversion() : VectorConversion<Vector2>(2, false)
{
    protected override int Maker(ClassLibrary library) => library.Vector2;
    protected override Vector2 From(ReadOnlySpan<float> p) => new(p[0], p[1]);
    protected override void To(Vector2 v, Span<float> p) { p[0] = v.X; p[1] = v.Y; }
}

internal sealed class Vector3Conversion() : VectorConversion<Vector3>(3, false)
{
    protected override int Maker(ClassLibrary library) => library.Vector3;
    protected override Vector3 From(ReadOnlySpan<float> p) => new(p[0], p[1], p[2]);
    protected override void To(Vector3 v, Span<float> p) { p[0] = v.X; p[1] = v.Y; p[2] = v.Z; }
}

internal sealed class Vector4Conversion() : VectorConversion<Vector4>(4, false)
{
    protected override int Maker(ClassLibrary library) => library.Vector4;
    protected override Vector4 From(ReadOnlySpan<float> p) => new(p[0], p[1], p[2], p[3]);
    protected override void To(Vector4 v, Span<float> p) { p[0] = v.X; p[1] = v.Y; p[2] = v.Z; p[3] = v.W; }
}

internal sealed class QuaternionConversion() : VectorConversion<Quaternion>(4, false)
{
    protected override int Maker(ClassLibrary library) => library.Quaternion;
    protected override Quaternion From(ReadOnlySpan<float> p) => new(p[0], p[1], p[2], p[3]);
    protected override void To(Quaternion v, Span<float> p) { p[0] = v.X; p[1] = v.Y; p[2] = v.Z; p[3] = v.W; }
}

internal sealed class ColorConversion() : VectorConversion<Color>(4, true)
{
    protected override int Maker(ClassLibrary library) => library.Color;
    protected override Color From(ReadOnlySpan<float> p) => new(p[0], p[1], p[2], p[3]);
    protected override void To(Color v, Span<float> p) { p[0] = v.R; p[1] = v.G; p[2] = v.B; p[3] = v.A; }
}
