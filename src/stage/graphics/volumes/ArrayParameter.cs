namespace Stage.Graphics;

/// <summary>
/// An array parameter. Blending passes on the later volume's array by reference, however small its weight.
/// </summary>
public abstract class ArrayParameter<T>(T[]? value) : VolumeParameter<T[]?>(value)
{
    /// <summary>
    /// Copies the elements, reusing the current array if it has the right length. It does not change
    /// <see cref="VolumeParameter.IsOverridden"/>.
    /// </summary>
    public void OverrideByCopy(T[]? array)
    {
        if (array is not { Length: > 0 })
        {
            if (Value is { Length: > 0 })
                Value = null;
            return;
        }
        if (Value?.Length != array.Length)
            Value = new T[array.Length];
        array.CopyTo(Value!, 0);
    }

    protected override T[]? Blend(T[]? from, T[]? to, float amount) => to;

    internal override void Detach() => Value = (T[]?)Value?.Clone();
}

public sealed class FloatArrayParameter(float[]? value) : ArrayParameter<float>(value);

public sealed class IntArrayParameter(int[]? value) : ArrayParameter<int>(value);
