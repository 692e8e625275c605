using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Stage.Content;

namespace Stage.Assets;

/// <summary>Reads and writes plain values and arrays in their memory layout, for the binary forms of assets.</summary>
public static class BinaryArrays
{
    public static void WriteValue<T>(this BinaryWriter to, T value)
        where T : unmanaged => to.Write(MemoryMarshal.AsBytes(new ReadOnlySpan<T>(in value)));

    public static T ReadValue<T>(this BinaryReader from)
        where T : unmanaged
    {
        T value = default;
        from.BaseStream.ReadExactly(MemoryMarshal.AsBytes(new Span<T>(ref value)));
        return value;
    }

    public static void WriteArray<T>(this BinaryWriter to, T[] values)
        where T : unmanaged
    {
        to.Write7BitEncodedInt(values.Length);
        to.Write(MemoryMarshal.AsBytes(values.AsSpan()));
    }

    /// <summary>Checks the stored length against the bytes that are left before it allocates.</summary>
    public static T[] ReadArray<T>(this BinaryReader from)
        where T : unmanaged
    {
        T[] values = new T[from.ReadCount(Unsafe.SizeOf<T>())];
        from.BaseStream.ReadExactly(MemoryMarshal.AsBytes(values.AsSpan()));
        return values;
    }
}
