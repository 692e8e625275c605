namespace Stage;

// Parent, children and their order.
public partial class SceneNode
{
    private readonly List<SceneNode> children = [];
    private SceneNode? parent;

    /// <summary>Setting the parent preserves the node's world position, rotation and scale.</summary>
    [NotAuthored]
    public SceneNode? Parent
    {
        get => parent;
        set => SetParent(value);
    }
    public SceneNode Root => parent == null ? this : parent.Root;
    public int ChildCount => children.Count;
    public IReadOnlyList<SceneNode> Children => children;

    public SceneNode GetChild(int index) => children[index];

    public bool IsChildOf(SceneNode above) =>
        ReferenceEquals(this, above) || (parent != null && parent.IsChildOf(above));

    /// <summary>Number of nodes in the whole tree this one belongs to.</summary>
    public int HierarchyCount => Root.CountDown();

    [NotAuthored]
    public int HierarchyCapacity
    {
        get => Math.Max(field, HierarchyCount);
        set;
    }

    private int CountDown() => 1 + children.Sum(child => child.CountDown());

    /// <summary>A direct child by exact name, inactive ones too, or a descendant by a path "a/b/c".</summary>
    public SceneNode? Find(string path) => Find(path, false);

    /// <summary>If several children share a name, the first one that contains the rest of the path is used.</summary>
    internal SceneNode? Find(ReadOnlySpan<char> path, bool activeOnly)
    {
        int slash = path.IndexOf('/');
        foreach (SceneNode child in children)
        {
            if (
                !(slash < 0 ? path : path[..slash]).SequenceEqual(child.Name)
                || (activeOnly && !child.Owner.ActiveInHierarchy)
            )
                continue;
            SceneNode? found = slash < 0 ? child : child.Find(path[(slash + 1)..], activeOnly);
            if (found != null)
                return found;
        }
        return null;
    }

    /// <summary>A parent that is destroyed, or being destroyed, is treated as null.</summary>
    public void SetParent(SceneNode? target, bool keepWorld = true)
    {
        if (ReferenceEquals(target, parent) || Owner.IsEnding)
            return;
        Link(target, keepWorld);
        NotifyReparented();
    }

    public void DetachChildren()
    {
        foreach (SceneNode child in children.ToArray())
            child.SetParent(null);
    }

    /// <summary>Links the node to its new parent without running any hook.</summary>
    internal void Link(SceneNode? target, bool keepWorld)
    {
        if (target == null || target.Owner.IsEnding)
            target = null;
        else if (target.IsChildOf(this))
            throw new ArgumentException($"{Name} cannot hang below itself.");
        var (position, rotation, scale) = keepWorld ? (Position, Rotation, WorldScale) : default;
        SceneNode? before = parent;
        Unlink();
        parent = target;
        Siblings?.Add(this);
        if (target != null)
            Scenes.LoadedScene.Enter(Owner, target.Owner.Home);
        Moved();
        WhenLinked(before);
        if (!keepWorld)
            return;
        Vector3 above = target == null ? Vector3.One : target.WorldScale;
        Rotation = rotation;
        LocalScale = new(Divide(scale.X, above.X), Divide(scale.Y, above.Y), Divide(scale.Z, above.Z));
        Position = position;

        static float Divide(float a, float b) => b == 0f ? 0f : a / b;
    }

    /// <summary>Runs the hooks for a change of parent that <see cref="Link"/> has made.</summary>
    internal void NotifyReparented()
    {
        Activation.Refresh(Owner);
        NotifyParentChanged();
    }

    private void NotifyParentChanged()
    {
        for (int i = 0; i < Owner.Components.Count; i++)
            Owner.Components[i].Guard(static component => component.WhenParentChanged());
        for (int i = 0; i < children.Count; i++)
            children[i].NotifyParentChanged();
    }

    internal void Unlink()
    {
        Siblings?.RemoveSame(this);
        parent = null;
    }

    /// <summary>Adds a child while neither node is in a scene, so no hooks run.</summary>
    internal void Take(SceneNode child)
    {
        child.parent = this;
        children.Add(child);
    }

    /// <summary>Called when this node has replaced another one and is its object's node.</summary>
    internal virtual void AfterTakeOver() { }

    /// <summary>Replaces another node of the same object, taking over its transform, parent and children.</summary>
    internal void TakeOver(SceneNode other)
    {
        localPosition = other.localPosition;
        localRotation = other.localRotation;
        localScale = other.localScale;
        parent = other.parent;
        if (Siblings is { } siblings && siblings.LastIndexOf(other) is >= 0 and var place)
            siblings[place] = this;
        foreach (SceneNode child in other.children)
            Take(child);
        InvalidateMatrix();
        other.children.Clear();
        other.parent = null;
        other.MarkDestroyed();
    }

    /// <summary>The list that contains this node, or null for the root of a template.</summary>
    private List<SceneNode>? Siblings => ReferenceEquals(parent, null) ? Owner.Home?.Roots : parent.children;

    /// <summary>The zero-based index among the siblings.</summary>
    [NotAuthored]
    public int SiblingIndex
    {
        get => Siblings?.IndexOf(this) ?? 0;
        set
        {
            if (Siblings is not { } siblings || !siblings.RemoveSame(this))
                return;
            siblings.Insert(Math.Clamp(value, 0, siblings.Count), this);
            if (parent != null)
                parent.WhenChildrenMoved();
        }
    }

    public void SetAsFirstSibling() => SiblingIndex = 0;

    public void SetAsLastSibling() => SiblingIndex = int.MaxValue;

    private protected virtual void WhenChildrenMoved() { }

    /// <summary>Called after the parent has changed and before the world transform is restored.</summary>
    private protected virtual void WhenLinked(SceneNode? before) { }

    internal virtual void WhenActiveChanged() { }

    internal override void WhenObjectSwitched(bool on) => Guard(static node => ((SceneNode)node).WhenActiveChanged());
}
