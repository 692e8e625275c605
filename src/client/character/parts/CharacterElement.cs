namespace AS;

/// <summary>The skeleton or one part of an <see cref="ActorAvatar"/>.</summary>
public class CharacterElement : ScriptComponent
{
    public EAvatarType m_AvatarType;

    // A part has these three.
    public SkinnedRenderer? m_Smr;
    public string m_RootBone = "";
    public string[] m_Bones = [];

    // The skeleton has these two.
    public SceneNode?[] m_TotalBones = [];
    public Animator? m_Animator;

    private bool m_Binded;

    public bool BindValid() => m_Binded;

    public void SetBindValue(bool value) => m_Binded = value;
}
