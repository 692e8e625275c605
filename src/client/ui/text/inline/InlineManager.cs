using Stage.UI;

namespace VQ.UI;

/// <summary>
/// Draws the inline sprites of all <see cref="AdvancedText"/> components on its object and its descendants, through one
/// <see cref="SpriteGraphic"/> per asset. A sprite stays where its text last reported it, so the manager belongs on an
/// object that moves together with the texts, such as the content of a scroll view.
/// </summary>
public class InlineManager : ScriptComponent, ICanvasElement
{
    private static readonly Vector3[] CornerMarkers = [new(0, 0, 0), new(1, 0, 0), new(1, 1, 1), new(0, 1, 0)];

    [Authored]
    private List<SpriteAsset?> _SpriteAssetList = [];
    private readonly List<SpriteGraphic> _spriteGraphics = [];

    /// <summary>The quads of each text, by asset id.</summary>
    private readonly Dictionary<int, Dictionary<AdvancedText, MeshInfo>> _graphicMeshInfo = [];

    /// <summary>The ids of the assets whose quads must be merged again.</summary>
    private readonly List<int> _renderIndexs = [];

    /// <summary>The sprite groups by asset id and tag. For duplicate ids or tags, the first wins.</summary>
    public Dictionary<int, Dictionary<string, SpriteInforGroup>> IndexSpriteInfo { get; } = [];

    [NotAuthored]
    public bool isInitialized { get; set; }

    /// <summary>Creates the graphics and the index. Assets that already have a graphic keep it.</summary>
    public void Initialize()
    {
        foreach (SpriteAsset? asset in _SpriteAssetList)
        {
            if (asset == null || _spriteGraphics.Exists(graphic => graphic != null && graphic.m_spriteAsset == asset))
                continue;
            _spriteGraphics.Add(GetOrAddGraphic(asset));
            Dictionary<string, SpriteInforGroup> groups = [];
            foreach (SpriteInforGroup group in asset.ListSpriteGroup)
                if (group.ListSpriteInfor.Count > 0)
                    groups.TryAdd(group.Tag, group);
            IndexSpriteInfo.TryAdd(asset.Id, groups);
        }
        isInitialized = true;
    }

    private SpriteGraphic GetOrAddGraphic(SpriteAsset asset)
    {
        // A clone of an initialized manager already has the components.
        SpriteGraphic? graphic = GetComponents<SpriteGraphic>().FirstOrDefault(one => one.m_spriteAsset == asset);
        if (graphic == null)
            graphic = Owner.AddComponent<SpriteGraphic>();
        graphic.RaycastTarget = false;
        graphic.m_spriteAsset = asset;
        return graphic;
    }

    /// <summary>Records a text's sprites of one asset, or withdraws them if the list is null.</summary>
    public void UpdateTextInfo(AdvancedText text, int id, List<SpriteTagInfo>? sprites, bool visible)
    {
        if (sprites is not null)
            Record(text, id, sprites, visible);
        else if (_graphicMeshInfo.TryGetValue(id, out var texts) && texts.Remove(text, out MeshInfo? quads))
            quads.Release();
        if (!_renderIndexs.Contains(id))
            _renderIndexs.Add(id);
        // Merging during the canvas rebuild shows the sprites in the same frame as their text.
        StageHost.Current.Ui.RegisterForRebuild(this);
    }

    private void Record(AdvancedText text, int id, List<SpriteTagInfo> sprites, bool visible)
    {
        SpriteGraphic? graphic = FindGraphic(id);
        if (graphic == null)
            return;
        if (!_graphicMeshInfo.TryGetValue(id, out var texts))
            _graphicMeshInfo[id] = texts = new(ReferenceEqualityComparer.Instance);
        if (!texts.TryGetValue(text, out MeshInfo? quads))
            texts[text] = quads = Pool<MeshInfo>.Get();
        quads.Reset();
        quads.visable = visible;
        // The ordinary inverse fails under a z scale of 0, which pressed buttons can have.
        Matrix4x4 toLocal = RectNodeUtility.PlaneInverse(graphic.Node.LocalToWorld);
        foreach (SpriteTagInfo sprite in sprites)
        {
            Vector2 animation = AnimationOf(graphic.m_spriteAsset!, sprite.Tag);
            for (int corner = 0; corner < 4; corner++)
            {
                quads.Vertices.Add(toLocal.MultiplyPoint3x4(sprite.Pos[corner]));
                quads.UVs.Add(sprite.UVs.ElementAtOrDefault(corner));
                quads.AmountAndSpeed.Add(animation);
                quads.LeftOrRight.Add(CornerMarkers[corner]);
            }
        }
    }

    private static Vector2 AnimationOf(SpriteAsset asset, string tag)
    {
        foreach (SpriteInforGroup group in asset.ListSpriteGroup)
            if (group.Tag == tag)
                return new(group.CellAmount, group.Speed);
        return Vector2.Zero;
    }

    private SpriteGraphic? FindGraphic(int id)
    {
        foreach (SpriteGraphic graphic in _spriteGraphics)
            if (graphic != null && graphic.m_spriteAsset != null && graphic.m_spriteAsset.Id == id)
                return graphic;
        return null;
    }

    void ICanvasElement.Rebuild(RebuildStage stage)
    {
        foreach (int id in _renderIndexs)
            if (FindGraphic(id) is var graphic && graphic != null)
                Merge(graphic, _graphicMeshInfo.GetValueOrDefault(id));
        _renderIndexs.Clear();
    }

    private static void Merge(SpriteGraphic graphic, Dictionary<AdvancedText, MeshInfo>? texts)
    {
        if (texts is not { Count: > 0 })
        {
            graphic.MeshInfo = null;
            return;
        }
        MeshInfo merged = Pool<MeshInfo>.Get();
        merged.Reset();
        foreach (MeshInfo quads in texts.Values)
            if (quads.visable)
                merged.Append(quads);
        if (graphic.MeshInfo is { } previous)
            Pool<MeshInfo>.Release(previous);
        graphic.MeshInfo = merged;
    }

    /// <summary>Removes all sprites. Each text reports its own again on its next rebuild.</summary>
    public void Clear()
    {
        _graphicMeshInfo.Clear();
        foreach (SpriteGraphic graphic in _spriteGraphics)
            if (graphic != null)
                graphic.MeshInfo = null;
    }

    /// <summary>Returns the markup of every sprite group, one per line.</summary>
    public string GetAllEmojisString() =>
        string.Concat(
            from graphic in _spriteGraphics
            let asset = graphic.m_spriteAsset
            where asset != null
            from sprite in asset.ListSpriteGroup
            select $"{{{asset.Id}^{sprite.Tag}}}\n"
        );
}
