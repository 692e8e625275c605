/// <summary>Keeps the name plates below it in the order of their distance: the nearest is drawn last.</summary>
public class CanvasSorting : ScriptComponent
{
    public sealed class TitleNode : IResetable
    {
        public SceneNode? trans;
        public float distanceSqr;

        public void New() { }
        public void Reset() => (trans, distanceSqr) = (null, 0f);
    }

    private static readonly VQ_ObjectPool<TitleNode> S_TitleNodePool = new();

    private SceneNode? camerTransform, lastTitleTransform;
    private readonly List<TitleNode> titleNodeList = [];

    public float DistanceSqr(Vector3 a, Vector3 b) => (a - b).SqrLength;

    /// <summary>A plate that stays above all others, or none.</summary>
    public void SetLast(SceneNode? t) => lastTitleTransform = t;

    protected override void EachLateFrame()
    {
        if (camerTransform == null)
        {
            Camera? main = Camera.Main;
            if (main != null) camerTransform = main.Node.Parent;
            return;
        }
        foreach (TitleNode old in titleNodeList) S_TitleNodePool.Recycle(old);
        titleNodeList.Clear();
        Vector3 forward = camerTransform.Forward, from = camerTransform.Position;
        foreach (SceneNode child in Node.Children)
        {
            if (ReferenceEquals(child, lastTitleTransform)) continue;
            TitleNode title = S_TitleNodePool.New();
            float depth = Vector3.Dot(child.Position - from, forward);
            (title.trans, title.distanceSqr) = (child, depth * depth);
            titleNodeList.Add(title);
        }
        titleNodeList.Sort(static (a, b) => a.distanceSqr != b.distanceSqr ? b.distanceSqr.CompareTo(a.distanceSqr) : b.trans!.InstanceId.CompareTo(a.trans!.InstanceId));
        // Moving a sibling has the canvas sorted again, so what stands right stays.
        for (int i = 0; i < titleNodeList.Count; i++)
            if (!ReferenceEquals(Node.GetChild(i), titleNodeList[i].trans)) titleNodeList[i].trans!.SiblingIndex = i;
        if (lastTitleTransform != null && !ReferenceEquals(Node.GetChild(Node.ChildCount - 1), lastTitleTransform)) lastTitleTransform.SetAsLastSibling();
    }
}
