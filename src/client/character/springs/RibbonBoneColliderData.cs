namespace Ribbon;

/// <summary>The authored values of a <see cref="SpringColliderExtend"/>, and the bone that gets it.</summary>
[Serializable]
public sealed class RibbonBoneColliderData
{
    public string _Title = "碰撞体对象";
    public float _Radius = 0.25f;
    public int _Count = 1;
    public float _ColliderDis = 0.5f;
    public float _AxisOffset;
    public SceneNode? _BoneCollider;
}
