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

    /// <summary>The size of the parent for which <see cref="Adaptive.Stretch"/> has placed the picture.</summary>
    private Vector2 fittedTo;

    protected override void WhenStarted()
    {
        base.WhenStarted();
        if (m_Adaptive == Adaptive.UniformScale)
            RectNode!.SetSizeWithCurrentAnchors(
                RectNode.Axis.Horizontal,
                RectNode.Rect.Width
                    / Screen.Width
                    * (Screen.Width - Math.Abs(VQ_NativeManager.GetInstance().GetOffsetSafeScreen()))
            );
        Stretch();
    }

    /// <summary>A late hook, because a resized window changes the interface's scale only after the other hooks.</summary>
    protected override void EachLateFrame() => Stretch();

    private void Stretch()
    {
        if (m_Adaptive != Adaptive.Stretch || RectNode!.Parent is not RectNode around || around.Rect.Size == fittedTo)
            return;
        Vector2 size = fittedTo = around.Rect.Size;
        RectNode.SetInsetAndSizeFromParentEdge(
            RectNode.Edge.Top,
            m_EdgeDistance.Y,
            size.Y - m_EdgeDistance.Y - m_EdgeDistance.W
        );
        RectNode.SetInsetAndSizeFromParentEdge(
            RectNode.Edge.Left,
            m_EdgeDistance.X,
            size.X - m_EdgeDistance.X - m_EdgeDistance.Z
        );
    }

    public void Test() => WhenCreated();
}
