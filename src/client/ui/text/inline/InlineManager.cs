using Stage.UI;

namespace VQ.UI;

/// <summary>
/// Draws the inline sprites of all <see cref="AdvancedText"/> components on its object and its descendants, through one
/// <see cref="SpriteGraphic"/> per asset. When a text moves relative to the manager, the mesh is merged again, so the
/// manager is best placed on an object that moves together with the texts, such as the content of a scroll view.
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
        foreach (SpriteTagInfo sprite in sprites)
        {
            Vector2 animation = AnimationOf(graphic.m_spriteAsset!, sprite.Tag);
            for (int corner = 0; corner < 4; corner++)
            {
                quads.Vertices.Add(sprite.Pos[corner]);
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

    // Layouts can still move the texts after this, so their places are compared during the canvas rebuild.
    protected override void EachLateFrame()
    {
        if (_graphicMeshInfo.Count > 0)
            StageHost.Current.Ui.RegisterForRebuild(this);
    }

    void ICanvasElement.Rebuild(RebuildStage stage)
    {
        // The ordinary inverse fails under a z scale of 0, which pressed buttons can have.
        Matrix4x4 toLocal = RectNodeUtility.PlaneInverse(Node.LocalToWorld);
        foreach (var (id, texts) in _graphicMeshInfo)
            if (!_renderIndexs.Contains(id) && HasMoved(texts, toLocal))
                _renderIndexs.Add(id);
        foreach (int id in _renderIndexs)
            if (FindGraphic(id) is var graphic && graphic != null)
                Merge(graphic, _graphicMeshInfo.GetValueOrDefault(id), toLocal);
        _renderIndexs.Clear();
    }

    private static bool HasMoved(Dictionary<AdvancedText, MeshInfo> texts, Matrix4x4 toLocal)
    {
        foreach (var (text, quads) in texts)
        {
            if (!quads.visable)
                continue;
            var (min, max) = PlaceOf(text, toLocal);
            // Rounding moves a distant text a little in every frame.
            if (Vector3.Distance(min, quads.MergedAt.Min) + Vector3.Distance(max, quads.MergedAt.Max) > 0.01f)
                return true;
        }
        return false;
    }

    private static (Vector3 Min, Vector3 Max) PlaceOf(AdvancedText text, Matrix4x4 toLocal)
    {
        Rect rect = text.RectNode!.Rect;
        Matrix4x4 toManager = text.Node.LocalToWorld * toLocal;
        return (toManager.MultiplyPoint3x4(rect.Min), toManager.MultiplyPoint3x4(rect.Max));
    }

    private static void Merge(SpriteGraphic graphic, Dictionary<AdvancedText, MeshInfo>? texts, Matrix4x4 toLocal)
    {
        if (texts is not { Count: > 0 })
        {
            graphic.MeshInfo = null;
            return;
        }
        MeshInfo merged = Pool<MeshInfo>.Get();
        merged.Reset();
        foreach (var (text, quads) in texts)
        {
            if (!quads.visable)
                continue;
            merged.Append(quads, text.Node.LocalToWorld * toLocal);
            quads.MergedAt = PlaceOf(text, toLocal);
        }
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
