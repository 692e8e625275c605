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

    /// <summary>What each camera sees of it. Empty while levels do not fade.</summary>
    private readonly List<Sight> sights = [];

    /// <param name="Before">The level that fades out, or -1.</param>
    /// <param name="Since">The unscaled time at which the new level began to fade in.</param>
    private readonly record struct Sight(Camera Camera, int Level, int Before, float Since);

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
        if (QualitySettings.LodFadeTime <= 0f)
            sights.Clear();
        else if (!camera.IsDrawingCube)
            Fade(camera, level);
        if (level >= 0)
            Hide(Levels[level], false); // last, since a renderer may serve several levels
    }

    private void Fade(Camera camera, int level)
    {
        sights.RemoveAll(sight => sight.Camera == null);
        int index = sights.FindIndex(sight => sight.Camera == camera);
        if (index < 0)
        {
            sights.Add(new(camera, level, level, 0f));
            return;
        }
        Sight now = sights[index];
        float left = LeftOf(now);
        if (now.Level != level)
        {
            // Who turns back during a fade sees it run backwards.
            left = level == now.Before ? 1f - left : 1f;
            now = new(camera, level, now.Level, Time.Unscaled - (1f - left) * QualitySettings.LodFadeTime);
            sights[index] = now;
        }
        if (now.Before == level || left <= 0f || !CanFade(now.Before) || !CanFade(level))
            return;
        Show(now.Before, left);
        Show(level, -left);
    }

    /// <summary>Returns how much of a fade is left, from 1 to 0. It goes on while the game is paused.</summary>
    private static float LeftOf(in Sight sight) =>
        Maths.Clamp01(1f - (Time.Unscaled - sight.Since) / QualitySettings.LodFadeTime);

    private Renderer?[] RenderersOf(int level) => (uint)level < (uint)Levels.Length ? Levels[level].Renderers : [];

    private void Show(int level, float fade)
    {
        foreach (Renderer? renderer in RenderersOf(level))
            if (renderer != null)
                // One that serves both levels stays as it is.
                (renderer.HiddenByLod, renderer.LodFade) = (false, renderer.HiddenByLod ? fade : 0f);
    }

    private bool CanFade(int level)
    {
        foreach (Renderer? renderer in RenderersOf(level))
            if (renderer != null)
                foreach (SceneMaterial? material in renderer.SharedMaterials)
                    if (material != null && material.Shader.Text is not { Keywords.CanFade: true })
                        return false;
        return true;
    }

    private static void Hide(Lod level, bool hidden)
    {
        foreach (Renderer? renderer in level.Renderers)
            if (renderer != null)
                (renderer.HiddenByLod, renderer.LodFade) = (hidden, hidden ? 0f : renderer.LodFade);
    }

    private protected override void Joined() => StageHost.Current.Graphics.LodGroups.Add(this);

    private protected override void Left()
    {
        StageHost.Current.Graphics.LodGroups.Remove(this);
        sights.Clear();
        ShowAll();
    }

    private void ShowAll()
    {
        foreach (Lod level in Levels)
        {
            Hide(level, true); // ends its fade
            Hide(level, false);
        }
    }
}
