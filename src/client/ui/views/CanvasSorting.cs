/// <summary>Sorts its child name plates by distance from the camera, so that the nearest is drawn last.</summary>
public class CanvasSorting : ScriptComponent
{
    public sealed class TitleNode : IResetable
    {
        public SceneNode? trans;
        public float distanceSqr;

        public void New() { }

        public void Reset() => (trans, distanceSqr) = (null, 0f);
    }

    [PerProcess]
    private static readonly VQ_ObjectPool<TitleNode> S_TitleNodePool = new();

    private SceneNode? lastTitleTransform;
    private readonly List<TitleNode> titleNodeList = [];

    public static float DistanceSqr(Vector3 a, Vector3 b) => (a - b).SqrLength;

    /// <summary>Sets the plate that is drawn above all others, or null.</summary>
    public void SetLast(SceneNode? t) => lastTitleTransform = t;

    protected override void EachLateFrame()
    {
        Camera? main = Camera.Main;
        if (main == null)
            return;
        Measure(main.Node.Parent is var rig && rig != null ? rig : main.Node);
        titleNodeList.Sort(FarToNear);
        // Changing a sibling index re-sorts the canvas, so skip plates that are already in place.
        for (int i = 0; i < titleNodeList.Count; i++)
            if (!ReferenceEquals(Node.GetChild(i), titleNodeList[i].trans))
                titleNodeList[i].trans!.SiblingIndex = i;
        // If the top plate is a child of this node, the loop above has already made it the last.
        if (lastTitleTransform != null && lastTitleTransform.Parent != Node)
            lastTitleTransform.SetAsLastSibling();
    }

    /// <summary>Lists the plates, without the chosen one, with their distances along the line of sight.</summary>
    private void Measure(SceneNode eye)
    {
        foreach (TitleNode old in titleNodeList)
            S_TitleNodePool.Recycle(old);
        titleNodeList.Clear();
        Vector3 forward = eye.Forward;
        Vector3 from = eye.Position;
        foreach (SceneNode child in Node.Children)
        {
            if (ReferenceEquals(child, lastTitleTransform))
                continue;
            TitleNode title = S_TitleNodePool.New();
            float depth = Vector3.Dot(child.Position - from, forward);
            (title.trans, title.distanceSqr) = (child, depth * depth);
            titleNodeList.Add(title);
        }
    }

    private static int FarToNear(TitleNode a, TitleNode b) =>
        a.distanceSqr != b.distanceSqr
            ? b.distanceSqr.CompareTo(a.distanceSqr)
            : b.trans!.InstanceId.CompareTo(a.trans!.InstanceId);
}
