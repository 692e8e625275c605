using VQ.Manager;

namespace VQScene.Divider;

/// <summary>
/// Streams a map that is cut into a square grid of scenes: it keeps loaded exactly the chunks that the chunk under the
/// target asks for. This file decides which chunks those are.
/// </summary>
public partial class SceneDivider : ScriptComponent
{
    /// <summary>The node that all dividers follow. Nothing is streamed while it is null.</summary>
    [PerHost]
    public static SceneNode? m_TargetTrans;

    /// <summary>The corner of the grid with the smallest x and z.</summary>
    public Vector3 m_BasePosition;
    public int m_ChunkSize = 64;
    public int m_MapSize = 512;

    /// <summary>The seconds for which a chunk that is no longer wanted stays loaded, but hidden.</summary>
    public float m_DelayReleaseChunk;
    public Chunk?[] m_Chunks = [];

    private readonly Dictionary<int, Chunk> m_ChunksDic = [];
    private readonly List<Chunk> m_WaitForLoadingChunks = [];

    /// <summary>Chunks that are no longer wanted, but must finish loading before they can be released.</summary>
    private readonly List<Chunk> m_WaitForReleaseChunks = [];
    private readonly List<Chunk> m_ReleaseChunks = [];
    private List<int> m_LastChunkIDS = [];
    private Vector3 m_LastPosition;
    private Chunk? m_CurChunk;
    private int m_ChunkMaxNum;
    private float m_ChunkSizeFloat;

    public static void EnableSceneDivider(SceneNode? target) => m_TargetTrans = target;

    /// <summary>Switches the renderers of the filters that the loaded chunks' mesh controllers list.</summary>
    public static void DisplayScene(bool val)
    {
        foreach (SceneDivider divider in FindAll<SceneDivider>())
        foreach (Chunk? chunk in divider.m_Chunks)
            if (chunk is not null && chunk.m_MeshController != null)
                chunk.m_MeshController.Display(val);
    }

    /// <summary>Positions outside the map belong to the chunks on its border.</summary>
    public int GetCurChunkID(Vector3 position)
    {
        Vector3 cells = (position - m_BasePosition) * m_ChunkSizeFloat;
        return OnGrid(cells.X) * m_ChunkMaxNum + OnGrid(cells.Z);

        int OnGrid(float cell) => Math.Min(Math.Max((int)cell, 0), m_ChunkMaxNum - 1);
    }

    protected override void WhenCreated()
    {
        foreach (Chunk chunk in m_Chunks.OfType<Chunk>())
            m_ChunksDic.TryAdd(chunk.m_ChunkIndex, chunk);
        m_ChunkSizeFloat = m_ChunkSize > 0 ? 1f / m_ChunkSize : 0f;
        m_ChunkMaxNum = m_ChunkSize != 0 ? m_MapSize / m_ChunkSize : 0;
    }

    protected override void EachFrame()
    {
        if (m_TargetTrans == null || m_Chunks.Length == 0)
            return;
        CheckPositionX(m_TargetTrans.Position);
        ProcessLoadAndRelease();
    }

    protected override void WhenDestroyed()
    {
        m_TargetTrans = null;
        foreach (Chunk chunk in m_Chunks.OfType<Chunk>())
            chunk.m_State = ChunkState.None;
        // A scene that is still being read or unloaded releases its archive when that has finished.
        foreach (string name in heldArchives.Except(inProgress.Keys).ToArray())
            ReleaseArchive(name);
    }

    private void CheckPositionX(Vector3 position)
    {
        if (position.Near(m_LastPosition))
            return;
        m_LastPosition = position;
        if (m_CurChunk is not null && !m_CurChunk.IsNotIn(position))
            return;
        int id = GetCurChunkID(position);
        if (!m_ChunksDic.TryGetValue(id, out m_CurChunk))
            DebugLog.Error("Can Not Find Chunk By ID :" + id);
        if (m_CurChunk?.m_UpdateArray is not { } wanted)
            return;
        ForEachChunk(wanted, except: m_LastChunkIDS, Enter);
        ForEachChunk(m_LastChunkIDS, except: wanted, Leave);
        m_LastChunkIDS = wanted;
    }

    private void ForEachChunk(List<int> ids, List<int> except, Action<Chunk> action)
    {
        foreach (int id in ids)
            if (!except.Contains(id) && m_ChunksDic.TryGetValue(id, out Chunk? chunk))
                action(chunk);
    }

    private void Enter(Chunk chunk)
    {
        m_WaitForReleaseChunks.Remove(chunk);
        m_ReleaseChunks.Remove(chunk);
        if (chunk.m_State == ChunkState.Loaded)
            chunk.SetActive(true, 0f);
        else if (chunk.m_State != ChunkState.Loading)
            AddOnce(m_WaitForLoadingChunks, chunk);
    }

    private void Leave(Chunk chunk)
    {
        m_WaitForLoadingChunks.Remove(chunk);
        if (chunk.m_State == ChunkState.Loading)
            AddOnce(m_WaitForReleaseChunks, chunk);
        else if (chunk.m_State == ChunkState.Loaded)
        {
            chunk.SetActive(false, m_DelayReleaseChunk);
            AddOnce(m_ReleaseChunks, chunk);
        }
    }

    private void ProcessLoadAndRelease()
    {
        for (int i = m_WaitForReleaseChunks.Count - 1; i >= 0; i--)
            if (m_WaitForReleaseChunks[i].m_State == ChunkState.Loaded)
                AddOnce(m_ReleaseChunks, TakeAt(m_WaitForReleaseChunks, i));

        // A chunk that is wanted again while it is being released waits here until the release has finished.
        for (int i = m_WaitForLoadingChunks.Count - 1; i >= 0; i--)
            if (m_WaitForLoadingChunks[i].m_State == ChunkState.None)
                LoadSceneAsync(TakeAt(m_WaitForLoadingChunks, i));

        for (int i = m_ReleaseChunks.Count - 1; i >= 0; i--)
            if (!m_ReleaseChunks[i].DelayValid())
                ReleaseScene(TakeAt(m_ReleaseChunks, i));
    }

    private void LoadSceneAsync(Chunk chunk)
    {
        chunk.m_State = ChunkState.Loading;
        Load(chunk.m_ChunkName, VQ_ResourceManager.EnableUseBundle ? OpenArchiveAsync : null, chunk.OnLoadFinish);
    }

    /// <summary>Loads a chunk, opening its archive synchronously.</summary>
    public void LoadScene(Chunk chunk)
    {
        chunk.m_State = ChunkState.Loading;
        LoadAdditiveScene(chunk.m_ChunkName, chunk.OnLoadFinish);
    }

    private void ReleaseScene(Chunk chunk)
    {
        chunk.m_State = ChunkState.Releasing;
        ReleaseAdditiveScene(chunk.m_ChunkName, chunk.OnReleaseFinish);
    }

    private static void AddOnce(List<Chunk> list, Chunk chunk)
    {
        if (!list.Contains(chunk))
            list.Add(chunk);
    }

    private static Chunk TakeAt(List<Chunk> list, int index)
    {
        Chunk chunk = list[index];
        list.RemoveAt(index);
        return chunk;
    }
}
