using Stage.Content;

namespace Stage.Timelines;

/// <summary>
/// A stretch of a track. Derived classes add what the author sets, and make the behaviour that does the work.
/// </summary>
[Serializable]
public abstract class TimelineClip
{
    /// <summary>Seconds from the timeline's beginning.</summary>
    public double Start { get; set; }
    public double Duration { get; set; }
    public double End => Start + Duration;

    /// <summary>The object fields that were authored as "@name". The packer writes this list.</summary>
    [Authored]
    internal List<BoundField> BoundFields { get; set; } = [];

    /// <summary>
    /// Called each time a director builds its graph, on a copy of the clip whose bound fields are filled in.
    /// </summary>
    protected internal abstract ClipBehaviour CreateBehaviour(Director director);

    internal TimelineClip Bind(Director director)
    {
        var copy = (TimelineClip)MemberwiseClone();
        foreach (BoundField bound in BoundFields)
            Set(copy, bound.Field.Split('.'), director.Resolve(bound.Binding));
        return copy;
    }

    /// <summary>Sets a field of the clip, or of a behaviour template in it, which is copied first.</summary>
    private static void Set(object owner, ReadOnlySpan<string> path, SceneObject? bound)
    {
        if (AuthoredType.Of(owner.GetType()).Find(path[0]) is not { } member)
            return;
        if (path.Length == 1)
            member.Set(owner, As(bound, member.Type));
        else if (member.Get(owner) is ClipBehaviour template)
        {
            ClipBehaviour copy = template.Copy();
            Set(copy, path[1..], bound);
            member.Set(owner, copy);
        }
    }

    private static object? As(SceneObject? bound, Type type)
    {
        if (bound == null || type.IsInstanceOfType(bound))
            return bound;
        object? component = type.IsAssignableTo(typeof(Component)) ? bound.GetComponent(type) : null;
        if (component is null)
            DebugLog.Hint($"A clip of a timeline needs a {type.Name}, which {bound.Name} does not have.");
        return component;
    }

    internal struct BoundField()
    {
        public string Field = "";
        public string Binding = "";
    }
}
