using Stage.Scenes;

namespace VQScene.Divider;

/// <summary>One cell of a streamed map. Its content is a scene whose root object has the scene's name.</summary>
[Serializable]
public class Chunk
{
    /// <summary>The margin around a chunk in which the target still counts as inside it.</summary>
    public const float DistanceBuffer = 4f;

    public string m_ChunkName = "";

    /// <summary>The row along x times the number of chunks per side, plus the column along z.</summary>
    public int m_ChunkIndex;

    /// <summary>The area in world units: minimum x, maximum x, minimum z, maximum z.</summary>
    public Vector4 m_PostionInfo;

    /// <summary>The IDs of the chunks that must be loaded while the target is in this one.</summary>
    public List<int>? m_UpdateArray;

    [NotAuthored]
    public SceneCombinedMeshController? m_MeshController;

    [NotAuthored]
    public ChunkState m_State;

    [NotAuthored]
    public SceneObject? m_Root;

    /// <summary>The seconds that are left of the release delay.</summary>
    private float m_DelayTime;

    public bool IsNotIn(Vector3 position) =>
        position.X < m_PostionInfo.X - DistanceBuffer
        || position.X > m_PostionInfo.Y + DistanceBuffer
        || position.Z < m_PostionInfo.Z - DistanceBuffer
        || position.Z > m_PostionInfo.W + DistanceBuffer;

    public void FindRoot()
    {
        if (m_Root != null)
            return;
        // Looking in the chunk's own scene first avoids a search through every object of the map.
        m_Root = Array.Find(SceneManager.GetSceneByName(m_ChunkName).GetRootObjects(), o => o.Name == m_ChunkName);
        if (m_Root == null)
            m_Root = SceneObject.Find(m_ChunkName);
        if (m_Root == null)
            DebugLog.Info("场景块失败：" + m_ChunkName);
        else
            m_MeshController = m_Root.GetComponent<SceneCombinedMeshController>();
    }

    /// <summary>Advances the wait before the release by one frame. Returns true while the chunk must stay.</summary>
    public bool DelayValid()
    {
        if (m_MeshController != null && !m_MeshController.IsDone())
        {
            // A hidden root gets no frames of its own, so its controller would never finish.
            m_MeshController.Step();
            return true;
        }
        if (m_DelayTime > 0f)
            m_DelayTime -= Time.Delta;
        return m_DelayTime > 0f;
    }

    public void SetActive(bool active, float delayTime)
    {
        if (m_Root == null)
            return;
        m_DelayTime = active ? 0f : delayTime;
        m_Root.SetActive(active);
    }

    public void OnLoadFinish()
    {
        if (m_State != ChunkState.Loading)
        {
            DebugLog.Error($"OnLoadFinish:  {m_ChunkIndex} - {m_ChunkName} - {m_State}");
            return;
        }
        m_State = ChunkState.Loaded;
        FindRoot();
    }

    public void OnReleaseFinish()
    {
        if (m_State != ChunkState.Releasing)
        {
            DebugLog.Error($"OnReleaseFinish:{m_ChunkIndex} - {m_ChunkName} - {m_State}");
            return;
        }
        m_State = ChunkState.None;
        // Destroyed objects still refer to their assets, which could otherwise never be garbage collected.
        m_Root = null;
        m_MeshController = null;
    }
}
