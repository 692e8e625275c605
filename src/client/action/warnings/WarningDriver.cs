/// <summary>
/// Sets the shader values of a warning shape, and fills it over time. Lengths are in the shape's texture space, in
/// which it reaches 0.5 from its centre.
/// </summary>
public abstract class WarningDriver : ScriptComponent
{
    /// <summary>Without one, it is the renderer of this object.</summary>
    [Authored]
    private Renderer? mRenderer;
    private readonly PropertyBlock mBlock = new();
    private float mStartTime;

    /// <summary>0 while no fill is running.</summary>
    private float mDuration;

    /// <summary>The value of "_FillRange" at which the shape is full.</summary>
    private protected float mFillRange;

    /// <summary>Fills the shape over real seconds, even while the game is paused. A duration of 0 is ignored.</summary>
    public void StartFill(float duration)
    {
        if (duration is not > 0f)
            return;
        mStartTime = Time.SinceStart;
        mDuration = duration;
        Write(("_FillRange", 0f));
    }

    protected override void EachFrame()
    {
        if (mDuration == 0f)
            return;
        float elapsed = Time.SinceStart - mStartTime;
        Write(("_FillRange", Maths.Clamp01(elapsed / mDuration) * mFillRange));
        if (elapsed > mDuration)
            mDuration = 0f;
    }

    private protected static float ClampLength(float length) => Maths.Clamp(length, 0f, 0.5f);

    /// <summary>Keeps the values that others have put into the renderer's block.</summary>
    private protected void Write(params ReadOnlySpan<(string Name, float Value)> values)
    {
        if (mRenderer == null && !Owner.TryGetComponent(out mRenderer))
            return;
        using (new BlockEdit(mRenderer, mBlock))
            foreach (var (name, value) in values)
                mBlock.SetFloat(name, value);
    }
}
