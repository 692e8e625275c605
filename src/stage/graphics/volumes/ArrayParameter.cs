namespace Stage.Graphics;

/// <summary>A list as a setting. Blending hands on the later volume's array itself, however small its weight.</summary>
public abstract class ArrayParameter<T>(T[]? value) : VolumeParameter<T[]?>(value)
{
    /// <summary>
    /// Takes the elements, into the array that it has where that fits. Whether it is overridden stays as it is.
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
