using QualityX;
using VQ.Lua;

/// <summary>The parts of an effect that only the better quality tiers show.</summary>
public class EffectLayers : ScriptComponent
{
    public List<SceneObject?> HighList = [];
    public List<SceneObject?> MidList = [];

    public void ApplyQuality(QualityXLevel level)
    {
        foreach (SceneObject? part in HighList)
            HandleVisible(part, level is not (QualityXLevel.MID or QualityXLevel.LOW));
        foreach (SceneObject? part in MidList)
            HandleVisible(part, level != QualityXLevel.LOW);
    }

    /// <summary>Fills the lists with the active objects below this one that are named after a tier.</summary>
    public void Handle()
    {
        SceneObject[] parts = [.. GetComponentsInChildren<SceneNode>().Select(node => node.Owner)];
        HighList = [.. parts.Where(part => part.Name == QualitySettingX.HIGH_EFFECTS_ROOT)];
        MidList = [.. parts.Where(part => part.Name == QualitySettingX.MID_EFFECTS_ROOT)];
    }

    public void HandleVisible(SceneObject? m, bool state) => m.SetActiveLua(state);
}
