using SkillEditor;

/// <summary>One action. A loaded record is shared by everything that plays it, and is never copied.</summary>
public sealed partial class ActionSkillInfoWraperV1
{
    /// <summary>Removes the camera moves.</summary>
    public void ToShowCommandList() =>
        m_CommandList.RemoveAll(command => command.m_CommandType == ActionEnum.CommandTypeE.CameraTranslate);
}
