namespace AS;

/// <summary>
/// A skeleton that wears one part of each type. Add the elements, then call <see cref="GenerateAllParts"/>.
/// </summary>
public class ActorAvatar
{
    private readonly List<CharacterElement> m_CurElements = [];
    private CharacterElement? m_Skeleton;

    /// <summary>Deactivates the part of the same type that was worn before.</summary>
    public void AddPart(CharacterElement addElement)
    {
        if (addElement.m_AvatarType == EAvatarType.BONE)
        {
            m_Skeleton = addElement;
            return;
        }
        if (m_CurElements.Contains(addElement))
            return;
        m_CurElements.RemoveAll(element => element == null);
        if (
            m_CurElements.FindLast(element => element.m_AvatarType == addElement.m_AvatarType) is var old
            && old != null
        )
        {
            m_CurElements.Remove(old);
            old.SetBindValue(false);
            old.Owner.SetActive(false);
        }
        addElement.Owner.SetActive(true);
        m_CurElements.Add(addElement);
    }

    /// <summary>Binds the parts that are not bound yet.</summary>
    public void GenerateAllParts()
    {
        if (m_Skeleton == null)
            return;
        Dictionary<string, SceneNode> bones = CombineMesh.ByName(m_Skeleton.m_TotalBones);
        foreach (CharacterElement element in m_CurElements.FindAll(element => element != null && !element.BindValid()))
        {
            element.SetBindValue(true);
            CombineMesh.MoveUnder(m_Skeleton.Node, element.Node);
            if (element.m_Smr == null)
                continue;
            if (bones.TryGetValue(element.m_RootBone, out SceneNode? root))
                element.m_Smr.RootBone = root;
            element.m_Smr.Bones = CombineMesh.Matching(bones, element.m_Bones);
        }
        if (m_Skeleton.m_Animator != null)
            m_Skeleton.m_Animator.Rebind();
    }

    public void RealeseData()
    {
        m_CurElements.Clear();
        m_Skeleton = null;
    }
}
