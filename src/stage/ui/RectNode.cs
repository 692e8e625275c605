namespace Stage;

/// <summary>A rectangle in the plane of its parent, held by anchors. The node's position is its pivot.</summary>
public sealed class RectNode : SceneNode
{
    private Vector2 anchorMin = new(0.5f, 0.5f), anchorMax = new(0.5f, 0.5f), pivot = new(0.5f, 0.5f), anchoredPosition, sizeDelta = new(100, 100);
    private float depth;
    private Vector2 size = new(100, 100);

    /// <summary>Fractions of the parent's rectangle.</summary>
    public Vector2 AnchorMin { get => anchorMin; set { anchorMin = value; Layout(); } }
    public Vector2 AnchorMax { get => anchorMax; set { anchorMax = value; Layout(); } }
    /// <summary>Fractions of the own rectangle.</summary>
    public Vector2 Pivot { get => pivot; set { pivot = value; Layout(); } }
    /// <summary>The pivot, measured from its place between the anchors.</summary>
    public Vector2 AnchoredPosition { get => anchoredPosition; set { anchoredPosition = value; Layout(); } }
    [NotAuthored] public Vector3 AnchoredPosition3D { get => new(anchoredPosition.X, anchoredPosition.Y, depth); set { depth = value.Z; AnchoredPosition = value; } }
    /// <summary>The size beyond what the anchors span.</summary>
    public Vector2 SizeDelta { get => sizeDelta; set { sizeDelta = value; Layout(); } }

    /// <summary>The lower left corner from the lower left anchor.</summary>
    [NotAuthored]
    public Vector2 OffsetMin
    {
        get => anchoredPosition - sizeDelta * pivot;
        set { Vector2 by = value - OffsetMin; sizeDelta -= by; anchoredPosition += by * (Vector2.One - pivot); Layout(); }
    }

    /// <summary>The upper right corner from the upper right anchor.</summary>
    [NotAuthored]
    public Vector2 OffsetMax
    {
        get => anchoredPosition + sizeDelta * (Vector2.One - pivot);
        set { Vector2 by = value - OffsetMax; sizeDelta += by; anchoredPosition += by * pivot; Layout(); }
    }

    /// <summary>The rectangle around the pivot, in the node's own space.</summary>
    public Rect Rect => new(-pivot.X * size.X, -pivot.Y * size.Y, size.X, size.Y);

    public override Vector3 LocalPosition
    {
        get => base.LocalPosition;
        set { depth = value.Z; anchoredPosition += (Vector2)value - (Vector2)base.LocalPosition; base.LocalPosition = value; }
    }

    private Rect ParentRect => Parent is RectNode above ? above.Rect : default;

    /// <summary>Follows the anchors; tells components and children when the size changed.</summary>
    internal void Layout()
    {
        Rect around = ParentRect;
        Vector2 span = (anchorMax - anchorMin) * around.Size, from = around.Min + anchorMin * around.Size + span * pivot;
        Vector2 old = size;
        size = sizeDelta + span;
        base.LocalPosition = new(from.X + anchoredPosition.X, from.Y + anchoredPosition.Y, depth);
        foreach (SceneNode child in Children) if (child is RectNode rect) rect.Layout();
        if (size != old) foreach (Component component in Owner.Components.ToArray()) if (component is UI.IRectListener listener) listener.OnRectChanged();
    }

    protected internal override void WhenParentChanged() => Layout();
}
