using Tweening;

/// <summary>
/// The base of effects that draw a character once more: on creation it appends a material to every skinned renderer
/// below it, and then animates the renderers' own copies. Renderers that are added later get none.
/// </summary>
public abstract class ExtraPassEffect : ScriptComponent
{
    private protected static readonly int Strength = Shader.PropertyToId("_qd");

    private readonly List<SceneMaterial> _Materials = [];

    /// <summary>The appended material of each renderer. It is empty if the material asset is missing.</summary>
    public IReadOnlyList<SceneMaterial> Materials => _Materials;

    private protected abstract string MaterialName { get; }

    /// <summary>Puts one of the materials to rest, so that it draws nothing.</summary>
    public abstract void Reset(SceneMaterial mat);

    protected override void WhenCreated()
    {
        foreach (SkinnedRenderer skin in GetComponentsInChildren<SkinnedRenderer>())
        {
            SceneMaterial? added = ActionProcess.AddMaterial(skin, MaterialName);
            if (added == null)
                continue;
            // The clone of a living character also has the original's material, which may be in mid-flash.
            foreach (SceneMaterial? material in skin.Materials)
                if (material != null && material.Shader == added.Shader)
                    Reset(material);
            _Materials.Add(skin.Materials[^1]!);
        }
    }

    protected override void WhenDestroyed()
    {
        for (int i = 0; i < _Materials.Count; i++)
        {
            Tweens.Kill(TweenId(i));
            Reset(_Materials[i]);
        }
    }

    /// <summary>Tweens a material's colour in place of its running tween, and then puts the material to rest.</summary>
    private protected void TweenThenReset(int index, Color end, float duration)
    {
        SceneMaterial material = _Materials[index];
        string id = TweenId(index);
        Tweens.Kill(id);
        material.TweenColor(end, duration).OnComplete(() => Reset(material)).SetId(id);
    }

    private string TweenId(int index) => $"{InstanceId}{_Materials[index].Name}{index}";
}
