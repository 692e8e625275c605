/// <summary>Lists the animator and the bones of a skeleton.</summary>
public class AvatarInfo : ScriptComponent
{
    public Animator? animator;
    public SceneNode?[] totalBones = [];

    public void InitAvatarInfo()
    {
        animator = GetComponent<Animator>();
        totalBones = GetComponentsInChildren<SceneNode>();
    }
}
