namespace VQ.Skill;

/// <summary>Moves its object to a hook after each frame's animation, without taking over the hook's rotation.</summary>
public class HookFollow : ScriptComponent
{
    public SceneNode? targetHook;

    protected override void EachLateFrame()
    {
        if (targetHook != null)
            Node.Position = targetHook.Position;
    }
}
