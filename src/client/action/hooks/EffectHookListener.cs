using static SkillEditor.ActionEnum;

namespace VQ.Skill;

/// <summary>Marks its object as an attachment point of a character model.</summary>
public class EffectHookListener : ScriptComponent
{
    public BoneHookE boneHook;
}
