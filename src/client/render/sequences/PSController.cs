using VQ.Lua;

namespace CustomPSCtrl;

/// <summary>Shows pooled copies of one particle object at set times and places, each time it is enabled.</summary>
public class PSController : ScriptComponent
{
    /// <summary>One burst. Its times are seconds from the start of the sequence and from its own start.</summary>
    [Serializable]
    public class PSInfo
    {
        public Vector3 localPosition;
        public Vector3 localScale = Vector3.One;
        public Quaternion localRotation = Quaternion.Identity;
        public float triggerTime;
        public float lifeTime;

        internal bool hasTrigger;
        internal bool hasFinished;
        internal SceneNode? tran;
    }

    /// <summary>
    /// Objects placed beforehand, used from the last on. The first is also the template for further copies.
    /// </summary>
    public List<SceneNode?> psArray = [];
    public PSInfo[] psInfoArray = [];

    /// <summary>
    /// The length of the sequence. Bursts that still show then stay until the controller is disabled.
    /// </summary>
    public float LifeTime = 10f;

    private readonly Queue<SceneNode> m_RecyclePool = [];
    private SceneNode? m_CloneBase;
    private float m_TimeTicker;
    private bool m_StartPlaying;

    public bool NotReady() => m_CloneBase == null;

    protected override void WhenCreated() => m_CloneBase = psArray.FirstOrDefault();

    protected override void WhenEnabled()
    {
        if (NotReady())
            return;
        m_TimeTicker = 0f;
        m_StartPlaying = true;
        foreach (PSInfo burst in psInfoArray)
        {
            burst.hasTrigger = burst.hasFinished = false;
            if (burst.triggerTime <= 0f)
                Begin(burst);
        }
    }

    protected override void EachFrame()
    {
        if (!m_StartPlaying || NotReady())
            return;
        m_TimeTicker += Time.Delta;
        foreach (PSInfo burst in psInfoArray)
        {
            if (burst.hasFinished)
                continue;
            if (burst.hasTrigger && m_TimeTicker >= burst.triggerTime + burst.lifeTime)
                Finish(burst);
            else if (!burst.hasTrigger && m_TimeTicker >= burst.triggerTime)
                Begin(burst);
        }
        if (m_TimeTicker >= LifeTime)
            m_StartPlaying = false;
    }

    protected override void WhenDisabled()
    {
        foreach (PSInfo burst in psInfoArray)
            Finish(burst);
        m_StartPlaying = false;
    }

    protected override void WhenDestroyed()
    {
        foreach (SceneNode copy in m_RecyclePool)
            if (copy != null && copy != m_CloneBase)
                Destroy(copy.Owner);
    }

    private void Begin(PSInfo burst)
    {
        burst.hasTrigger = true;
        SceneNode node = burst.tran = Take();
        node.LocalPosition = burst.localPosition;
        node.LocalRotation = burst.localRotation;
        node.LocalScale = burst.localScale;
        node.Owner.SetActiveLua(true);
    }

    private void Finish(PSInfo burst)
    {
        SceneNode? node = burst.tran;
        burst.hasFinished = true;
        burst.tran = null;
        if (node == null)
            return;
        node.Owner.SetActiveLua(false);
        if (!m_RecyclePool.Contains(node))
            m_RecyclePool.Enqueue(node);
    }

    private SceneNode Take()
    {
        while (psArray.Count > 0)
        {
            SceneNode? placed = psArray[^1];
            psArray.RemoveAt(psArray.Count - 1);
            if (placed != null)
                return placed;
        }
        while (m_RecyclePool.TryDequeue(out SceneNode? pooled))
            if (pooled != null)
                return pooled;
        SceneObject copy = Instantiate(m_CloneBase!.Owner, Node);
        copy.SetActive(false);
        return copy.Node;
    }
}
