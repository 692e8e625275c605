namespace Ribbon;

// Builds the spring and collider components from the authored lists.
public partial class SpringManagerExtend
{
    /// <summary>Replaces all collider components by those that the list describes.</summary>
    public bool ReFreshColliders(List<RibbonBoneColliderData>? listCollider)
    {
        _ListAllCollider.ForEach(DestroyNow);
        _ListAllCollider.Clear();
        foreach (RibbonBoneColliderData entry in listCollider ?? [])
        {
            entry._Title = "";
            if (entry._BoneCollider == null)
                continue;
            entry._Title = entry._BoneCollider.Name;
            SpringColliderExtend collider = entry._BoneCollider.Owner.GetOrAddComponent<SpringColliderExtend>();
            collider._Radius = entry._Radius;
            collider._Count = entry._Count;
            collider._ColliderDis = entry._ColliderDis;
            collider._AxisOffset = entry._AxisOffset;
            if (!_ListAllCollider.Contains(collider))
                _ListAllCollider.Add(collider);
        }
        return true;
    }

    /// <summary>Removes all chains and colliders, with their components.</summary>
    public void ClearListData()
    {
        _ListRibbonBoneData.ForEach(chain => chain.ClearListData());
        _ListRibbonBoneData.Clear();
        _ListCollider.Clear();
        ReFreshColliders(null);
    }

    public void ReverseStiffnessCurve() => Reverse(_StiffnessCurve);

    public void ReverseDragCurve() => Reverse(_DragCurve);

    /// <summary>A written template needs to name only the first bone of each chain, and its collider entries.</summary>
    private void CompleteSetup()
    {
        foreach (RibbonBoneData chain in _ListRibbonBoneData)
            if (chain._ListSpringBones.Count == 0)
                chain.AddSpringBones(chain.m_BeginBone);
        if (_ListAllCollider.Count == 0)
            ReFreshColliders(_ListCollider);
    }

    /// <summary>Mirrors a curve between its first and its last key.</summary>
    private static void Reverse(AnimationCurve? curve)
    {
        if (curve is not { Length: > 0 })
            return;
        float ends = curve[0].Time + curve[^1].Time;
        curve.Keys =
        [
            .. curve.Keys.Select(key => new Keyframe(ends - key.Time, key.Value, -key.OutTangent, -key.InTangent)),
        ];
    }
}
