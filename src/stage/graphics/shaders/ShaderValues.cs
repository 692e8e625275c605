/*
 * Stores shader values in one dictionary from property id to a struct with separate places for a
 * vector, a texture, a vector array and a matrix array. Setters reach their entry through Slot,
 * which adds it if absent and advances Version, so a holder can detect changes by comparing
 * versions. Getters go through Find and turn a missing entry into a default instead of throwing.
 */
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace Stage.Graphics;

/// <summary>Shader values by property id, as held by a material, a property block or the globals.</summary>
internal sealed class ShaderValues
{
    /// <summary>
    /// Setting one field leaves the others as they were, so an id that got a texture and then a
    /// number holds both, and Numbers leaves it out.
    /// </summary>
    internal struct Value
    {
        public Vector4 Vector;
        public Texture? Texture;
        public Vector4[]? Vectors;
        public Matrix4x4[]? Matrices;
    }

    private readonly Dictionary<int, Value> values = [];

    /// <summary>Incremented on every change.</summary>
    public int Version { get; private set; }
    public int Count => values.Count;

    /// <summary>Returns a null reference if there is no such value.</summary>
    public ref Value Find(int id) => ref CollectionsMarshal.GetValueRefOrNullRef(values, id);

    /// <summary>
    /// Version advances even if the value written equals the old one. Use the reference at once,
    /// because adding another id can move the dictionary's storage.
    /// </summary>
    private ref Value Slot(int id)
    {
        Version++;
        return ref CollectionsMarshal.GetValueRefOrAddDefault(values, id, out _);
    }

    public void Set(int id, float value) => Slot(id).Vector = new(value, 0, 0, 0);

    public void Set(int id, Vector4 value) => Slot(id).Vector = value;

    public void Set(int id, Texture? value) => Slot(id).Texture = value;

    public void Set(int id, ReadOnlySpan<Vector4> value) => Copy(value, ref Slot(id).Vectors);

    /// <summary>Numbers are held in the x of vectors.</summary>
    public void Set(int id, float[] values) => Set(id, Array.ConvertAll(values, value => new Vector4(value, 0, 0, 0)));

    public void Set(int id, ReadOnlySpan<Matrix4x4> value) => Copy(value, ref Slot(id).Matrices);

    public void Set(int id, Matrix4x4 value) => Set(id, [value]);

    private static void Copy<T>(ReadOnlySpan<T> from, ref T[]? held)
    {
        // An array of the same length is overwritten in place: four vectors after four allocate
        // nothing, but three after four do. A null array differs from length 0 too, so empty input
        // stores an empty array.
        if (held?.Length != from.Length)
            held = new T[from.Length];
        from.CopyTo(held);
    }

    public Vector4 Vector(int id)
    {
        ref Value v = ref Find(id);
        return Unsafe.IsNullRef(ref v) ? default : v.Vector;
    }

    public Texture? Texture(int id)
    {
        ref Value v = ref Find(id);
        return Unsafe.IsNullRef(ref v) || v.Texture == null ? null : v.Texture;
    }

    public Matrix4x4 Matrix(int id)
    {
        ref Value v = ref Find(id);
        // A missing entry and an empty array both give the identity.
        return Unsafe.IsNullRef(ref v) || v.Matrices is not [var first, ..] ? Matrix4x4.Identity : first;
    }

    /// <summary>
    /// Returns the held array itself, so a later Set of equal length changes it, and writing to it
    /// does not advance Version.
    /// </summary>
    public Vector4[] Vectors(int id)
    {
        ref Value v = ref Find(id);
        return Unsafe.IsNullRef(ref v) || v.Vectors is null ? [] : v.Vectors;
    }

    public float[] Floats(int id) => Array.ConvertAll(Vectors(id), vector => vector.X);

    public Matrix4x4[] MatricesOf(int id)
    {
        ref Value v = ref Find(id);
        return Unsafe.IsNullRef(ref v) || v.Matrices is null ? [] : v.Matrices;
    }

    public void Clear()
    {
        Version++;
        values.Clear();
    }

    /// <summary>Replaces all values with copies of another set's.</summary>
    public void CopyFrom(ShaderValues source)
    {
        // Without this check, Clear would empty the source before it is read.
        if (source == this)
            return;
        Clear();
        foreach (var (id, value) in source.values)
            values[id] = value with
            {
                Vectors = (Vector4[]?)value.Vectors?.Clone(),
                Matrices = (Matrix4x4[]?)value.Matrices?.Clone(),
            };
    }

    /// <summary>The ids of the values that are single numbers, vectors or colours.</summary>
    public IEnumerable<int> Numbers =>
        values
            .Where(entry => entry.Value is { Texture: null, Vectors: null, Matrices: null })
            .Select(entry => entry.Key);
}
