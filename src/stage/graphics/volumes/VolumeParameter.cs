namespace Stage.Graphics;

/// <summary>One setting of a post-processing effect. It takes part in blending only if it is overridden.</summary>
public abstract class VolumeParameter
{
    public bool IsOverridden { get; set; }

    public abstract Type ValueType { get; }

    /// <summary>
    /// Sets a value of exactly <see cref="ValueType"/>, without clamping, and marks it as overridden.
    /// </summary>
    public abstract void OverrideBoxed(object? value);

    internal abstract void CopyFrom(VolumeParameter source);

    /// <summary>Clones a mutable value that is still shared with the parameter it was copied from.</summary>
    internal virtual void Detach() { }

    /// <summary>Moves this value towards another one.</summary>
    internal abstract void BlendTo(VolumeParameter target, float amount);
}

/// <summary>
/// A typed parameter. Unless a subclass interpolates, the later value wins as soon as its weight is above zero.
/// </summary>
public class VolumeParameter<T>(T value) : VolumeParameter
{
    private T stored = value;

    /// <summary>
    /// Setting the value clamps it to the parameter's limits; <see cref="Override"/> and blending do not clamp.
    /// </summary>
    public T Value
    {
        get => stored;
        set => stored = Limit(value);
    }
    public override Type ValueType => typeof(T);

    public void Override(T value) => (stored, IsOverridden) = (value, true);

    public override void OverrideBoxed(object? value) => Override((T)value!);

    protected virtual T Limit(T value) => value;

    protected virtual T Blend(T from, T to, float amount) => amount > 0f ? to : from;

    internal override void CopyFrom(VolumeParameter source) => stored = ((VolumeParameter<T>)source).stored;

    internal override void BlendTo(VolumeParameter target, float amount) =>
        stored = Blend(stored, ((VolumeParameter<T>)target).stored, amount);

    public static implicit operator T(VolumeParameter<T> parameter) => parameter.stored;
}

public class FloatParameter(float value) : VolumeParameter<float>(value)
{
    protected override float Blend(float from, float to, float amount) => from + (to - from) * amount;
}

public sealed class ClampedFloatParameter(float value, float min, float max) : FloatParameter(value)
{
    protected override float Limit(float value) => Maths.Clamp(value, min, max);
}

public sealed class MinFloatParameter(float value, float min) : FloatParameter(value)
{
    protected override float Limit(float value) => MathF.Max(value, min);
}

public class IntParameter(int value) : VolumeParameter<int>(value)
{
    protected override int Blend(int from, int to, float amount) => (int)(from + (to - from) * amount);
}

public sealed class ClampedIntParameter(int value, int min, int max) : IntParameter(value)
{
    protected override int Limit(int value) => Maths.Clamp(value, min, max);
}

public sealed class BoolParameter(bool value) : VolumeParameter<bool>(value);

public sealed class EnumParameter<T>(T value) : VolumeParameter<T>(value)
    where T : struct, Enum;

public sealed class TextureParameter(Texture? value) : VolumeParameter<Texture?>(value);

public sealed class MaterialParameter(SceneMaterial? value) : VolumeParameter<SceneMaterial?>(value);

public sealed class CurveParameter(AnimationCurve? value) : VolumeParameter<AnimationCurve?>(value);

public sealed class ColorParameter(Color value) : VolumeParameter<Color>(value)
{
    protected override Color Blend(Color from, Color to, float amount) => Color.LerpUnclamped(from, to, amount);
}

public sealed class Vector2Parameter(Vector2 value) : VolumeParameter<Vector2>(value)
{
    protected override Vector2 Blend(Vector2 from, Vector2 to, float amount) => Vector2.LerpUnclamped(from, to, amount);
}

public sealed class Vector3Parameter(Vector3 value) : VolumeParameter<Vector3>(value)
{
    protected override Vector3 Blend(Vector3 from, Vector3 to, float amount) => Vector3.LerpUnclamped(from, to, amount);
}

public sealed class Vector4Parameter(Vector4 value) : VolumeParameter<Vector4>(value)
{
    protected override Vector4 Blend(Vector4 from, Vector4 to, float amount) => from + (to - from) * amount;
}
