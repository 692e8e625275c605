using Stage.UI;
using VQ.Manager;

namespace VQ.UI;

/// <summary>Shows a rendered picture, fitted once to the safe part of the screen or to its parent.</summary>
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

    protected override void WhenStarted()
    {
        base.WhenStarted();
        Rect own = RectNode!.Rect;
        switch (m_Adaptive)
        {
            case Adaptive.UniformScale:
                RectNode.SetSizeWithCurrentAnchors(
                    RectNode.Axis.Horizontal,
                    own.Width
                        / Screen.Width
                        * (Screen.Width - Math.Abs(VQ_NativeManager.GetInstance().GetOffsetSafeScreen()))
                );
                break;
            case Adaptive.Stretch when RectNode.Parent is RectNode around:
                Vector2 size = around.Rect.Size;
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
                break;
        }
    }

    public void Test() => WhenCreated();
}
