namespace Stage;

/// <summary>A rectangle anchored in the plane of its parent. The node's position is its pivot.</summary>
public sealed partial class RectNode : SceneNode
{
    public enum Axis
    {
        Horizontal,
        Vertical,
    }

    public enum Edge
    {
        Left,
        Right,
        Top,
        Bottom,
    }

    private Vector2 anchorMin = new(0.5f, 0.5f);
    private Vector2 anchorMax = new(0.5f, 0.5f);
    private Vector2 pivot = new(0.5f, 0.5f);
    private Vector2 anchoredPosition;
    private Vector2 sizeDelta = new(100, 100);
    private float depth;
    private Vector2 size = new(100, 100);

    /// <summary>The lower left anchor, in fractions of the parent's rectangle.</summary>
    public Vector2 AnchorMin
    {
        get => anchorMin;
        set
        {
            if (anchorMin == value)
                return;
            anchorMin = value;
            Layout();
        }
    }

    public Vector2 AnchorMax
    {
        get => anchorMax;
        set
        {
            if (anchorMax == value)
                return;
            anchorMax = value;
            Layout();
        }
    }

    /// <summary>The pivot, in fractions of this rectangle.</summary>
    public Vector2 Pivot
    {
        get => pivot;
        set
        {
            if (pivot == value)
                return;
            pivot = value;
            Layout(true);
        }
    }

    /// <summary>The position of the pivot relative to its reference point between the anchors.</summary>
    public Vector2 AnchoredPosition
    {
        get => anchoredPosition;
        set
        {
            if (anchoredPosition == value)
                return;
            anchoredPosition = value;
            Layout();
        }
    }

    [NotAuthored]
    public Vector3 AnchoredPosition3D
    {
        get => new(anchoredPosition.X, anchoredPosition.Y, depth);
        set
        {
            depth = value.Z;
            anchoredPosition = value;
            Layout();
        }
    }

    /// <summary>The size of the rectangle minus the distance between its anchors.</summary>
    public Vector2 SizeDelta
    {
        get => sizeDelta;
        set
        {
            if (sizeDelta == value)
                return;
            sizeDelta = value;
            Layout();
        }
    }

    /// <summary>
    /// The component that controls this rectangle's size or position, or null. It overwrites values set by code.
    /// </summary>
    [NotAuthored]
    public StageObject? DrivenBy { get; set; }

    public delegate void DrivenCallback(RectNode rect);

    /// <summary>
    /// Raised when a driven rectangle is activated or deactivated, so that its driver can reapply its values.
    /// </summary>
    [PerHost]
    public static event DrivenCallback? DrivenChanged;

    /// <summary>The offset of the lower left corner from the lower left anchor.</summary>
    [NotAuthored]
    public Vector2 OffsetMin
    {
        get => anchoredPosition - sizeDelta * pivot;
        set
        {
            Vector2 by = value - OffsetMin;
            sizeDelta -= by;
            anchoredPosition += by * (Vector2.One - pivot);
            Layout();
        }
    }

    /// <summary>The offset of the upper right corner from the upper right anchor.</summary>
    [NotAuthored]
    public Vector2 OffsetMax
    {
        get => anchoredPosition + sizeDelta * (Vector2.One - pivot);
        set
        {
            Vector2 by = value - OffsetMax;
            sizeDelta += by;
            anchoredPosition += by * pivot;
            Layout();
        }
    }

    /// <summary>The rectangle in local space, with the pivot at the origin.</summary>
    public Rect Rect => new(-pivot.X * size.X, -pivot.Y * size.Y, size.X, size.Y);

    public override Vector3 LocalPosition
    {
        get => base.LocalPosition;
        set
        {
            depth = value.Z;
            anchoredPosition += (Vector2)value - (Vector2)base.LocalPosition;
            base.LocalPosition = value;
        }
    }

    private Vector2 ParentSize => Parent is RectNode above ? above.size : Vector2.Zero;

    internal override void CopyPlacement(SceneNode other)
    {
        base.CopyPlacement(other);
        var rect = (RectNode)other;
        anchorMin = rect.anchorMin;
        anchorMax = rect.anchorMax;
        pivot = rect.pivot;
        anchoredPosition = rect.anchoredPosition;
        sizeDelta = rect.sizeDelta;
        depth = rect.depth;
        size = rect.size;
    }

    /// <summary>Sets the size on one axis without changing the anchors.</summary>
    public void SetSizeWithCurrentAnchors(Axis axis, float length)
    {
        Vector2 delta = sizeDelta;
        delta[(int)axis] = length - ParentSize[(int)axis] * (anchorMax[(int)axis] - anchorMin[(int)axis]);
        SizeDelta = delta;
    }

    /// <summary>Anchors the rectangle to one edge of its parent, at a distance and with a size.</summary>
    public void SetInsetAndSizeFromParentEdge(Edge edge, float inset, float length)
    {
        int axis = edge is Edge.Left or Edge.Right ? 0 : 1;
        bool far = edge is Edge.Right or Edge.Top;
        anchorMin[axis] = anchorMax[axis] = far ? 1f : 0f;
        sizeDelta[axis] = length;
        anchoredPosition[axis] = far ? -inset - length * (1f - pivot[axis]) : inset + length * pivot[axis];
        Layout();
    }

    /// <summary>Fills the array in the order lower left, upper left, upper right, lower right.</summary>
    public void GetLocalCorners(Vector3[] corners)
    {
        Rect r = Rect;
        corners[0] = new(r.X, r.Y, 0);
        corners[1] = new(r.X, r.YMax, 0);
        corners[2] = new(r.XMax, r.YMax, 0);
        corners[3] = new(r.XMax, r.Y, 0);
    }

    public void GetWorldCorners(Vector3[] corners)
    {
        GetLocalCorners(corners);
        Matrix4x4 toWorld = LocalToWorld;
        for (int i = 0; i < 4; i++)
            corners[i] = toWorld.MultiplyPoint3x4(corners[i]);
    }

    /// <summary>
    /// Recomputes the position and size from the anchors. If the size or pivot changed, updates the children and
    /// notifies the listeners.
    /// </summary>
    internal void Layout(bool pivotChanged = false)
    {
        Rect around = Parent is RectNode above ? above.Rect : default;
        Vector2 span = (anchorMax - anchorMin) * around.Size;
        Vector2 from = around.Min + anchorMin * around.Size + span * pivot;
        Vector2 old = size;
        size = sizeDelta + span;
        Vector3 place = new(from.X + anchoredPosition.X, from.Y + anchoredPosition.Y, depth);
        if (place != base.LocalPosition)
            base.LocalPosition = place;
        if (size == old && !pivotChanged)
            return;
        UI.LayoutRebuilder.MarkForRebuild(this);
        for (int i = 0; i < Children.Count; i++)
            if (Children[i] is RectNode rect)
                rect.Layout();
        for (int i = 0; i < Owner.Components.Count; i++)
            if (Owner.Components[i] is UI.IRectListener listener)
                listener.OnRectChanged();
    }

    /// <summary>Keeps the position of the plain node that this one replaced.</summary>
    internal override void AfterTakeOver()
    {
        Vector3 place = base.LocalPosition;
        Layout(true);
        if (place != Vector3.Zero)
            LocalPosition = place;
    }

    private protected override void WhenLinked(SceneNode? before)
    {
        Layout();
        StageHost.Current.Ui.OrderChanged();
        UI.LayoutRebuilder.MarkForRebuild(before as RectNode);
        UI.LayoutRebuilder.MarkForRebuild(this);
    }

    internal override void WhenActiveChanged()
    {
        UI.LayoutRebuilder.MarkForRebuild(this);
        if (DrivenBy != null)
            DrivenChanged?.Invoke(this);
    }

    private protected override void WhenChildrenMoved()
    {
        StageHost.Current.Ui.OrderChanged();
        UI.LayoutRebuilder.MarkForRebuild(this);
    }
}
