namespace Stage;

/// <summary>One level of detail.</summary>
[Serializable]
public sealed class Lod
{
    /// <summary>The level is shown while the object fills at least this fraction of the screen's height.</summary>
    public float ScreenHeight;
    public Renderer?[] Renderers = [];
}

/// <summary>
/// Shows the level that fits the object's size on the screen, or none when it is too small for the last.
/// </summary>
public sealed class LodGroup : Behaviour
{
    /// <summary>The levels, the most detailed first.</summary>
    public Lod[] Levels
    {
        get;
        set
        {
            ShowAll();
            field = value ?? [];
        }
    } = [];
    public float Size { get; set; } = 1f;
    public Vector3 Center { get; set; }
    private int forced = -1;

    /// <summary>Forces one level regardless of distance; -1 restores automatic selection.</summary>
    public void ForceLod(int level) => forced = level;

    internal void Choose(Camera camera)
    {
        Vector3 scale = Node.WorldScale;
        float size = Size * MathF.Max(MathF.Abs(scale.X), MathF.Max(MathF.Abs(scale.Y), MathF.Abs(scale.Z)));
        float seen = camera.Orthographic
            ? camera.OrthographicSize * 2f
            : 2f
                * MathF.Tan(camera.FieldOfView * Maths.DegToRad * 0.5f)
                * Vector3.Distance(camera.Node.Position, Node.TransformPoint(Center));
        float height = seen <= 0f ? float.MaxValue : size / seen * QualitySettings.LodBias;
        int level = forced >= 0 ? forced : Array.FindIndex(Levels, l => height >= l.ScreenHeight);
        if (level >= 0)
            level = Math.Min(Math.Max(level, QualitySettings.MaximumLodLevel), Levels.Length - 1);
        foreach (Lod other in Levels)
            Hide(other, true);
        if (level >= 0)
            Hide(Levels[level], false); // last, since a renderer may serve several levels
    }

    private static void Hide(Lod level, bool hidden)
    {
        foreach (Renderer? renderer in level.Renderers)
            if (renderer != null)
                renderer.HiddenByLod = hidden;
    }

    private protected override void Joined() => StageHost.Current.Graphics.LodGroups.Add(this);

    private protected override void Left()
    {
        StageHost.Current.Graphics.LodGroups.Remove(this);
        ShowAll();
    }

    private void ShowAll()
    {
        foreach (Lod level in Levels)
            Hide(level, false);
    }
}
