using Stage.UI;
using VQ.Manager;

namespace VQ.UI;

/// <summary>Shows a rendered picture, fitted to the safe part of the screen or to its parent.</summary>
public class VQ_UIRenderImage : RawImage
{
    public enum Adaptive : byte
    {
        Original,
        UniformScale,
        Stretch,
    }

    [Authored]
    private Adaptive m_Adaptive = Adaptive.Original;

    /// <summary>For <see cref="Adaptive.Stretch"/>: left, top, right, bottom.</summary>
    [Authored]
    private Vector4 m_EdgeDistance = Vector4.Zero;

    /// <summary>The size of the parent, and the safe share of the screen's width, for which the picture was placed.</summary>
    private (Vector2 Around, float Safe) fittedTo;

    /// <summary>The width that <see cref="Adaptive.UniformScale"/> has taken away.</summary>
    private float lost;

    protected override void WhenStarted()
    {
        base.WhenStarted();
        Fit();
    }

    /// <summary>A late hook, because a resized window changes the interface's scale only after the other hooks.</summary>
    protected override void EachLateFrame() => Fit();

    private void Fit()
    {
        if (m_Adaptive == Adaptive.Original)
            return;
        Vector2 around = RectNode!.Parent is RectNode parent ? parent.Rect.Size : Vector2.Zero;
        float safe = 1f - Math.Abs(VQ_NativeManager.GetInstance().GetOffsetSafeScreen()) / (float)Screen.Width;
        if ((around, safe) == fittedTo)
            return;
        fittedTo = (around, safe);
        if (m_Adaptive == Adaptive.Stretch)
            Stretch(around);
        else
            Narrow(safe);
    }

    private void Narrow(float safe)
    {
        float whole = RectNode!.Rect.Width + lost;
        lost = whole * (1f - safe);
        RectNode.SetSizeWithCurrentAnchors(RectNode.Axis.Horizontal, whole - lost);
    }

    private void Stretch(Vector2 around)
    {
        RectNode!.SetInsetAndSizeFromParentEdge(
            RectNode.Edge.Top,
            m_EdgeDistance.Y,
            around.Y - m_EdgeDistance.Y - m_EdgeDistance.W
        );
        RectNode.SetInsetAndSizeFromParentEdge(
            RectNode.Edge.Left,
            m_EdgeDistance.X,
            around.X - m_EdgeDistance.X - m_EdgeDistance.Z
        );
    }

    public void Test() => WhenCreated();
}
