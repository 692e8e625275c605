// Link beams: one without a key, and any number with one. The controller owns their meshes and materials.
public partial class CharacterEffectController
{
    /// <summary>The quad of the beam without a key.</summary>
    [NotAuthored]
    public Mesh? m_TempLinkMesh;

    /// <summary>The beam without a key, or null while it is stopped.</summary>
    private LinkEffectData? singleLink;

    [NotAuthored]
    public Dictionary<int, Mesh?> meshDic
    {
        get;
        set => field = value ?? [];
    } = [];

    [NotAuthored]
    public Dictionary<int, LinkEffectData?> linkEffectDataDic
    {
        get;
        set => field = value ?? [];
    } = [];

    /// <summary>The keys of the beams that are stopped once this frame's beams have been drawn.</summary>
    [NotAuthored]
    public List<int> needDelKeyList
    {
        get;
        set => field = value ?? [];
    } = [];

    /// <summary>
    /// Starts or restarts the beam without a key. The material is destroyed with the beam, so pass a copy.
    /// <paramref name="scrollSpeed"/> and <paramref name="tilling"/> hold x and y for the first texture and z and w for
    /// the second; <paramref name="width"/> is half of the width.
    /// </summary>
    public void StartLinkEffect(
        SceneNode? from,
        SceneNode? to,
        Camera? mainCamera,
        SceneMaterial? linkEffectMat,
        Vector4 scrollSpeed,
        Vector4 tilling,
        float width,
        int layer
    )
    {
        if (m_TempLinkMesh == null)
            m_TempLinkMesh = LinkEffectData.CreateQuad();
        if (singleLink is not null && singleLink.material != linkEffectMat)
            Destroy(singleLink.material);
        singleLink = NewLink(from, to, mainCamera, linkEffectMat, scrollSpeed, tilling, width, layer);
    }

    public void StopLinkEffect()
    {
        if (singleLink is not null)
            ReleaseLinkEffect();
    }

    /// <summary>
    /// Like <see cref="StartLinkEffect"/>, but adds a beam, which also ends when one of its ends is destroyed.
    /// </summary>
    /// <returns>The key for <see cref="StopLinkEffectX"/>.</returns>
    public int StartLinkEffectX(
        SceneNode? from,
        SceneNode? to,
        Camera? mainCamera,
        SceneMaterial? linkEffectMat,
        Vector4 scrollSpeed,
        Vector4 tilling,
        float width,
        int layer
    )
    {
        int key = CreateLinkEffect();
        linkEffectDataDic[key] = NewLink(from, to, mainCamera, linkEffectMat, scrollSpeed, tilling, width, layer);
        return key;
    }

    public void StopLinkEffectX(int key)
    {
        if (!linkEffectDataDic.TryGetValue(key, out LinkEffectData? link))
            DebugLog.Error($"闪电链中传入了一个不存在的key：{key}");
        else if (link is { isShowing: true })
            ReleaseLinkEffectX(key);
    }

    private static LinkEffectData NewLink(
        SceneNode? from,
        SceneNode? to,
        Camera? camera,
        SceneMaterial? material,
        Vector4 scrollSpeed,
        Vector4 tilling,
        float width,
        int layer
    ) =>
        new()
        {
            fromTrans = from,
            toTrans = to,
            camera = camera,
            material = material,
            scrollSpeed = scrollSpeed,
            firstTilling = new(tilling.X, tilling.Y),
            secondTilling = new(tilling.Z, tilling.W),
            width = width,
            layer = layer,
        };

    /// <summary>Makes the quad of a keyed beam and returns its key.</summary>
    private int CreateLinkEffect()
    {
        Mesh quad = LinkEffectData.CreateQuad();
        meshDic[quad.InstanceId] = quad;
        return quad.InstanceId;
    }

    private void UpdateLinkEffect()
    {
        if (singleLink is not { CanBePlaced: true })
            return;
        if (singleLink.HasMoved)
            singleLink.Place();
        singleLink.Draw(m_TempLinkMesh);
    }

    private void UpdateLinkEffectX()
    {
        if (linkEffectDataDic.Count == 0)
            return;
        foreach (var (key, link) in linkEffectDataDic)
        {
            if (link is { HasEnds: false })
                needDelKeyList.Add(key);
            if (link is not { CanBePlaced: true })
                continue;
            link.Place();
            link.Draw(meshDic.GetValueOrDefault(key));
        }
        while (needDelKeyList is [.., int key])
        {
            needDelKeyList.RemoveAt(needDelKeyList.Count - 1);
            StopLinkEffectX(key);
        }
    }

    private void ReleaseLinkEffect()
    {
        Destroy(singleLink?.material);
        Destroy(m_TempLinkMesh);
        singleLink = null;
        m_TempLinkMesh = null;
    }

    private void ReleaseLinkEffectX(int key)
    {
        meshDic.Remove(key, out Mesh? quad);
        linkEffectDataDic.Remove(key, out LinkEffectData? link);
        Destroy(quad);
        Destroy(link?.material);
    }

    private void ReleaseLinkEffectX()
    {
        foreach (int key in meshDic.Keys.Union(linkEffectDataDic.Keys).ToArray())
            ReleaseLinkEffectX(key);
    }
}
