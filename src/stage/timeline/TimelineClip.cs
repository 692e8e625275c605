using Stage.Content;

namespace Stage.Timelines;

/// <summary>A stretch of a track. Derived classes add what the author sets, and make the behaviour that does the work.</summary>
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

    /// <summary>Called each time a director builds its graph, on a copy of the clip whose bound fields are filled in.</summary>
    protected internal abstract ClipBehaviour CreateBehaviour(Director director);

    internal TimelineClip Bind(Director director)
    {
        var copy = (TimelineClip)MemberwiseClone();
        foreach (BoundField bound in BoundFields)
            if (AuthoredType.Of(GetType()).Find(bound.Field) is { } member)
                member.Set(copy, As(director.FindBinding(bound.Binding), member.Type));
        return copy;
    }

    private static object? As(SceneObject? bound, Type type) =>
        bound == null ? null
        : type.IsAssignableTo(typeof(Component)) ? bound.GetComponent(type)
        : type.IsInstanceOfType(bound) ? bound
        : null;

    internal struct BoundField()
    {
        public string Field = "";
        public string Binding = "";
    }
}
