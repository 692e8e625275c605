using System.Text;

namespace LuaRuntime;

/// <summary>Strings, as UTF-8. Numbers are accepted too, but do not select an overload.</summary>
internal sealed class TextConversion : Conversion<string?>
{
    public override string Name => "string";

    public override bool Fits(nint stack, int position) =>
        Interpreter.Kind(stack, position) is LuaKind.Text or LuaKind.Nil;

    public override bool Read(nint stack, int position, out string? value)
    {
        value = null;
        switch (Interpreter.Kind(stack, position))
        {
            case LuaKind.Nil:
                return true;
            case LuaKind.Text:
                value = Encoding.UTF8.GetString(Interpreter.Bytes(stack, position));
                return true;
            case LuaKind.Number:
                // Lua converts a number to a string in place, so read from a copy.
                Interpreter.Copy(stack, position);
                value = Encoding.UTF8.GetString(Interpreter.Bytes(stack, -1));
                Interpreter.Pop(stack);
                return true;
            default:
                return false;
        }
    }

    public override void Push(nint stack, string? value)
    {
        if (value is null)
            Interpreter.PushNil(stack);
        else
            Interpreter.Push(stack, value);
    }
}

/// <summary>Byte arrays go to scripts as objects, and come back as those or as Lua strings.</summary>
internal sealed class BytesConversion : Conversion<byte[]?>
{
    public override bool Fits(nint stack, int position) =>
        Interpreter.Kind(stack, position) is LuaKind.Text or LuaKind.Nil
        || LuaState.Of(stack).Objects.At(stack, position) is byte[];

    public override bool Read(nint stack, int position, out byte[]? value)
    {
        value =
            Interpreter.Kind(stack, position) == LuaKind.Text
                ? Interpreter.Bytes(stack, position).ToArray()
                : LuaState.Of(stack).Objects.At(stack, position) as byte[];
        return value is not null || Interpreter.Kind(stack, position) == LuaKind.Nil;
    }

    public override void Push(nint stack, byte[]? value) => LuaState.Of(stack).Objects.Push(stack, value);
}

/// <summary>
/// Bytes that reach scripts as a Lua string, without a copy in between: the array may be reused after the call.
/// </summary>
public readonly struct LuaByteBuffer(byte[] buffer, int length)
{
    public LuaByteBuffer(byte[] buffer)
        : this(buffer, buffer.Length) { }

    public byte[] Buffer => buffer;
    public int Length => length;
    public ReadOnlySpan<byte> Bytes => buffer is null ? default : buffer.AsSpan(0, length);
}

internal sealed class ByteBufferConversion : Conversion<LuaByteBuffer>
{
    public override string Name => "string";

    public override bool Fits(nint stack, int position) => Interpreter.Kind(stack, position) == LuaKind.Text;

    public override bool Read(nint stack, int position, out LuaByteBuffer value)
    {
        bool isText = Fits(stack, position);
        value = new(isText ? Interpreter.Bytes(stack, position).ToArray() : []);
        return isText;
    }

    public override void Push(nint stack, LuaByteBuffer value) => Interpreter.Push(stack, value.Bytes);
}
