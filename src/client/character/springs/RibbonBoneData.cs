namespace Ribbon;

/// <summary>One swinging chain: a ribbon, a tail, a strand of hair.</summary>
[Serializable]
public sealed class RibbonBoneData
{
    public string _BoneTitle = "飘带骨骼数组";
    public SceneNode? m_BeginBone;

    /// <summary>Root first. If it is left empty, the manager builds it from <see cref="m_BeginBone"/>.</summary>
    public List<SpringBoneExtend?> _ListSpringBones = [];

    /// <summary>The bones that still exist.</summary>
    internal IEnumerable<SpringBoneExtend> Bones => _ListSpringBones.Where(bone => bone != null)!;

    /// <summary>Makes a spring bone of each node on the path of first children. The last node is only a tip.</summary>
    public bool AddSpringBones(SceneNode? trans)
    {
        _BoneTitle = "";
        if (trans == null)
            return false;
        _BoneTitle = trans.Name;
        _ListSpringBones.Clear();
        for (SceneNode node = trans; node.ChildCount > 0; node = node.GetChild(0))
        {
            SpringBoneExtend bone = node.Owner.GetOrAddComponent<SpringBoneExtend>();
            InitSpringBoneData(bone, node.GetChild(0));
            _ListSpringBones.Add(bone);
        }
        return true;
    }

    public void InitSpringBoneData(SpringBoneExtend springBoneExtend, SceneNode child)
    {
        springBoneExtend.child = child;
        springBoneExtend.boneAxis = springBoneExtend.Node.InverseTransformPoint(child.Position).Normalized;
        springBoneExtend.isUseEachBoneForceSettings = false;
    }

    public void ClearListData()
    {
        _ListSpringBones.ForEach(StageObject.DestroyNow);
        _ListSpringBones.Clear();
        m_BeginBone = null;
    }

    internal void Step()
    {
        SceneNode? last = null;
        Quaternion rotation = default;
        foreach (SpringBoneExtend? bone in _ListSpringBones)
        {
            if (bone == null)
                continue;
            if (last == null || bone.Node.Parent != last)
                rotation = bone.ParentRotation();
            bone.Step(rotation);
            last = bone.Node;
            rotation *= last.LocalRotation;
        }
    }
}
