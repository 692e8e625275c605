namespace SkillEditor;

/// <summary>Holds the action that an <see cref="ActionPreview"/> plays.</summary>
public class SkillMag : ScriptComponent
{
    /// <summary>Where a development project keeps its actions.</summary>
    public const string skillConfigFolderPath = "Assets/SubAssets/Res/ActionData";

    /// <summary>The packed action that becomes <see cref="SkillInfo"/> when the component is created, if any.</summary>
    public string ActionName = "";

    [NotAuthored]
    public ActionSkillInfoWraperV1 SkillInfo = new();
    public Vector3 ReferencePoint;
    public SceneNode? ReferenceTransform;

    public static Vector2 v2(ActionV2WraperV1 value) => new(value.m_X, value.m_Y);

    public static Vector2 v3(ActionV3WraperV1 value) => new(value.m_X, value.m_Y);

    protected override void WhenCreated()
    {
        if (ActionName.Length == 0)
            return;
        if (VQ_BinaryConfig.GetInstance().GetActionData(ActionName) is { } action)
            SkillInfo = action;
        else
            DebugLog.Error($"There is no action \"{ActionName}\" to preview.");
    }
}
