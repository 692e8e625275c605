namespace Stage;

/// <summary>Where a scene object stands: position, rotation and scale below its parent, and the children below it.</summary>
public class SceneNode : Component
{
    private readonly List<SceneNode> children = [];
    private SceneNode? parent;
    private Vector3 localPosition;
    private Quaternion localRotation = Quaternion.Identity;
    private Vector3 localScale = Vector3.One;
    private Matrix4x4 localToWorld = Matrix4x4.Identity;
    private bool matrixIsOld = true;
    private int matrixVersion;

    internal SceneNode() { }

    /// <summary>Something moved, turned or scaled this node since the flag was last cleared.</summary>
    [NotAuthored] public bool HasChanged { get; set; } = true;

    public virtual Vector3 LocalPosition { get => localPosition; set { localPosition = value; Moved(); } }
    public Quaternion LocalRotation { get => localRotation; set { localRotation = value; Moved(); } }
    public Vector3 LocalScale { get => localScale; set { localScale = value; Moved(); } }
    [NotAuthored] public Vector3 LocalEulerAngles { get => localRotation.EulerAngles; set => LocalRotation = Quaternion.Euler(value); }

    [NotAuthored]
    public Vector3 Position
    {
        get => parent == null ? LocalPosition : parent.LocalToWorld.MultiplyPoint3x4(LocalPosition);
        set => LocalPosition = parent == null ? value : parent.WorldToLocal.MultiplyPoint3x4(value);
    }

    [NotAuthored]
    public Quaternion Rotation
    {
        get => parent == null ? localRotation : parent.Rotation.Normalized * localRotation.Normalized;
        set => LocalRotation = parent == null ? value : parent.Rotation.Inverse * value;
    }

    [NotAuthored] public Vector3 EulerAngles { get => Rotation.EulerAngles; set => Rotation = Quaternion.Euler(value); }

    /// <summary>The scale as the world sees it, as near as three numbers can tell under turned parents.</summary>
    public Vector3 WorldScale
    {
        get
        {
            if (parent == null) return localScale;
            Matrix4x4 unturned = LocalToWorld * Matrix4x4.Rotate(Rotation.Inverse);
            return new(unturned[0, 0], unturned[1, 1], unturned[2, 2]);
        }
    }

    // Setting an axis turns the node so that the axis points that way.
    [NotAuthored] public Vector3 Right { get => Rotation.Normalized * Vector3.Right; set => Rotation = Quaternion.FromToRotation(Vector3.Right, value); }
    [NotAuthored] public Vector3 Up { get => Rotation.Normalized * Vector3.Up; set => Rotation = Quaternion.FromToRotation(Vector3.Up, value); }
    [NotAuthored] public Vector3 Forward { get => Rotation.Normalized * Vector3.Forward; set => Rotation = Quaternion.LookRotation(value); }

    public Matrix4x4 LocalToWorld
    {
        get
        {
            if (matrixIsOld)
            {
                Matrix4x4 local = Matrix4x4.Trs(LocalPosition, localRotation, localScale);
                localToWorld = parent == null ? local : local * parent.LocalToWorld;
                matrixIsOld = false;
                matrixVersion++;
            }
            return localToWorld;
        }
    }

    /// <summary>The same number as long as the node has not moved in the world.</summary>
    internal int FreshMatrixVersion() { if (matrixIsOld) _ = LocalToWorld; return matrixVersion; }

    public Matrix4x4 WorldToLocal => LocalToWorld.Inverse;

    private protected void Moved()
    {
        HasChanged = true;
        if (!matrixIsOld) Age();
    }

    private void Age()
    {
        matrixIsOld = true;
        foreach (SceneNode child in children)
        {
            child.HasChanged = true;
            if (!child.matrixIsOld) child.Age();
        }
    }

    public Vector3 TransformPoint(Vector3 p) => LocalToWorld.MultiplyPoint3x4(p);
    public Vector3 InverseTransformPoint(Vector3 p) => WorldToLocal.MultiplyPoint3x4(p);
    public Vector3 TransformVector(Vector3 v) => LocalToWorld.MultiplyVector(v);
    public Vector3 InverseTransformVector(Vector3 v) => WorldToLocal.MultiplyVector(v);
    public Vector3 TransformDirection(Vector3 d) => Rotation.Normalized * d;
    public Vector3 InverseTransformDirection(Vector3 d) => Rotation.Inverse * d;

    public void Translate(Vector3 by, Space space = Space.Self) => Position += space == Space.Self ? TransformDirection(by) : by;
    public void Rotate(Vector3 degrees, Space space = Space.Self)
    {
        Quaternion turn = Quaternion.Euler(degrees);
        if (space == Space.Self) LocalRotation = localRotation.Normalized * turn; else Rotation = turn * Rotation.Normalized;
    }
    public void RotateAround(Vector3 point, Vector3 axis, float degrees)
    {
        Quaternion turn = Quaternion.AngleAxis(degrees, axis);
        Position = point + turn * (Position - point);
        Rotation = turn * Rotation.Normalized;
    }
    public void LookAt(Vector3 point) => LookAt(point, Vector3.Up);
    public void LookAt(Vector3 point, Vector3 up) => Rotation = Quaternion.LookRotation(point - Position, up);
    public void LookAt(SceneNode target) => LookAt(target.Position);

    /// <summary>Setting it keeps the place in the world.</summary>
    [NotAuthored] public SceneNode? Parent { get => parent; set => SetParent(value); }
    public SceneNode Root => parent == null ? this : parent.Root;
    public int ChildCount => children.Count;
    public IReadOnlyList<SceneNode> Children => children;
    public SceneNode GetChild(int index) => children[index];

    /// <summary>Number of nodes in the whole tree this one belongs to.</summary>
    public int HierarchyCount { get { int count = 0; Root.CountInto(ref count); return count; } }
    [NotAuthored] public int HierarchyCapacity { get => Math.Max(capacity, HierarchyCount); set => capacity = value; }
    private int capacity;
    private void CountInto(ref int count) { count++; foreach (SceneNode child in children) child.CountInto(ref count); }

    public void SetParent(SceneNode? target, bool keepWorld = true)
    {
        if (ReferenceEquals(target, parent)) return;
        for (SceneNode? above = target; above != null; above = above.parent)
            if (ReferenceEquals(above, this)) throw new ArgumentException($"{Name} cannot hang below itself.");
        Vector3 position = Position, scale = WorldScale;
        Quaternion rotation = Rotation;
        SceneNode? before = parent;
        if (before != null) before.children.Remove(this);
        parent = target;
        if (target != null) target.children.Add(this);
        StageHost.Current.Scenes.Moved(Owner);
        matrixIsOld = false; // so that the mark below reaches the children
        Moved();
        WhenHung(before);
        if (keepWorld)
        {
            Rotation = rotation;
            Vector3 above = target == null ? Vector3.One : target.WorldScale;
            LocalScale = new(Divide(scale.X, above.X), Divide(scale.Y, above.Y), Divide(scale.Z, above.Z));
            Position = position;
        }
        Owner.RefreshActive();
        TellParentChanged();
    }

    /// <summary>Hangs a node below this one while neither is in a scene: nothing is told.</summary>
    internal void Take(SceneNode child)
    {
        child.parent = this;
        children.Add(child);
    }

    /// <summary>Stands exactly as another node does below its parent.</summary>
    internal virtual void CopyPlacement(SceneNode other)
    {
        localPosition = other.localPosition; localRotation = other.localRotation; localScale = other.localScale;
        Moved();
    }

    private static float Divide(float a, float b) => b == 0f ? 0f : a / b;

    private void TellParentChanged()
    {
        WhenParentChanged();
        for (int i = 0; i < Owner.Components.Count; i++) Owner.Components[i].WhenParentChanged();
        for (int i = 0; i < children.Count; i++) children[i].TellParentChanged();
    }

    private IList<SceneNode> Siblings => parent == null ? StageHost.Current.Scenes.RootsBeside(Owner) : parent.children;

    /// <summary>Place among the siblings, from 0.</summary>
    [NotAuthored]
    public int SiblingIndex
    {
        get => Siblings.IndexOf(this);
        set
        {
            IList<SceneNode> siblings = Siblings;
            if (!siblings.Remove(this)) return;
            siblings.Insert(value < 0 ? 0 : Math.Min(value, siblings.Count), this);
            if (parent != null) parent.WhenChildrenMoved();
        }
    }

    public void SetAsFirstSibling() => SiblingIndex = 0;
    public void SetAsLastSibling() => SiblingIndex = int.MaxValue;
    private protected virtual void WhenChildrenMoved() { }
    /// <summary>It has a new parent, but has not yet gone back to its place in the world.</summary>
    private protected virtual void WhenHung(SceneNode? before) { }
    internal virtual void WhenActiveChanged() { }

    /// <summary>A direct child by exact name, inactive ones too, or a descendant by a path "a/b/c".</summary>
    public SceneNode? Find(string path)
    {
        SceneNode? at = this;
        foreach (string part in path.Split('/'))
        {
            at = at.children.Find(child => child.Name == part);
            if (at == null) return null;
        }
        return at;
    }

    public bool IsChildOf(SceneNode above) => ReferenceEquals(this, above) || (parent != null && parent.IsChildOf(above));

    public void DetachChildren() { foreach (SceneNode child in children.ToArray()) child.SetParent(null); }

    /// <summary>Steps into the place of another node of the same object.</summary>
    internal void TakeOver(SceneNode other)
    {
        localPosition = other.localPosition; localRotation = other.localRotation; localScale = other.localScale;
        IList<SceneNode> siblings = other.parent == null && !Owner.IsPlaced ? [] : other.Siblings;
        int place = siblings.IndexOf(other);
        parent = other.parent;
        if (place >= 0) siblings[place] = this;
        children.AddRange(other.children);
        foreach (SceneNode child in children) child.parent = this;
        other.children.Clear();
        other.parent = null;
        other.MarkDestroyed();
    }

    internal void TearDownTree()
    {
        while (children.Count > 0)
        {
            SceneNode last = children[^1];
            last.Owner.IsDoomed = true;
            last.TearDownTree();
            last.Owner.MarkDestroyed();
        }
        Owner.TearDownComponents();
        if (parent != null) parent.children.Remove(this);
        else StageHost.Current.Scenes.Remove(Owner);
        parent = null;
        MarkDestroyed();
    }
}

/// <summary>What a movement is measured along: the world's axes or the node's own.</summary>
public enum Space { World, Self }
