/// <summary>Describes the box in which a collider matters to the target. It switches nothing by itself.</summary>
public partial class ColliderOptimization : ScriptComponent
{
    [PerHost]
    private static SceneNode? m_TargetTrans;

    public Collider? m_Collider;
    public Vector3 m_Center;
    public Vector3 m_Size;

    private Bounds range;

    public static void Init(SceneNode? target) => m_TargetTrans = target;

    public void InitInfo() => range = new(m_Center, m_Size);

    public bool OutOfTriggerRange(Vector3 position) => !range.Contains(position);

    public bool NotReady() => m_TargetTrans == null || m_Collider == null;
}
