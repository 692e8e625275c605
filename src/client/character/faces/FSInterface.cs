using FaceShaping;

/// <summary>
/// Paints the decals of faces. While a face is edited they are written into its renderer's property block; for play,
/// the face description is baked into one small texture for each face id.
/// </summary>
public partial class FSInterface
{
    public const int FaceTexSize = 1024;
    public const int EyeTexSize = 512;
    private const int BakedSize = 256;
    private const string FaceShader = "PBR/Detail/Face";

    internal static readonly int _BlendShapeRangeIndex = Shader.PropertyToId("_BlendShapeRange");
    internal static readonly int _FaceDetailTexIndex = Shader.PropertyToId("_FaceDetailTex");
    private static readonly int _CurrentUsedChanelIndex = Shader.PropertyToId("_CurrentUsedChanel");
    private static readonly int TattooMatrixId = Shader.PropertyToId("_UVMatrixRS12");
    private static readonly int TattooTranslationId = Shader.PropertyToId("_UVMatrixT12");

    [PerHost]
    private static FSInterface? instance;

    /// <summary>Kept for the scripts; the client does not use it.</summary>
    public Dictionary<int, Texture> TextureUsed = [];
    public Dictionary<int, int> _TextureIndexId = FaceRegion.PropertyIds("_Mask");
    public Dictionary<int, int> _VectorIndexId = FaceRegion.PropertyIds("_Chanel");
    public Dictionary<int, int> _ColorIndexId = FaceRegion.PropertyIds("_Color");
    public Dictionary<int, int> _SmoothnessId = FaceRegion.PropertyIds("_Roughness");
    private readonly int[] _TextureSTId = [.. FaceRegion.All.Select(id => Shader.PropertyToId($"_Mask{id}_ST"))];

    /// <summary>The material that bakes faces. <see cref="CharacterLightManager"/> hands it over.</summary>
    internal SceneMaterial? _CreateFaceMaterial;
    private readonly PropertyBlock _propery = new();
    private readonly Dictionary<string, RenderTexture> GameUsedRenderTex = [];

    /// <summary>The description of the face that is baked next, by region.</summary>
    public Dictionary<int, FaceShapeData> FaceDataInfo = FaceRegion.All.ToDictionary(
        id => id,
        _ => new FaceShapeData()
    );

    public static FSInterface Instance => instance ??= new();

    public void SetStyle(
        Texture? curUsedTexture,
        SkinnedRenderer faceR,
        int id,
        Vector2 uv,
        Vector2 uvSize,
        Vector4 Chanel,
        Vector2 offsetPercent = default,
        float rotatePercent = 1f,
        float scalePercent = 1f,
        Vector4 offsetLimit = default,
        bool rotateEnable = false,
        float scaleMin = 1f
    )
    {
        FaceShapeData decal = new()
        {
            CurUsedTex = curUsedTexture,
            UVX = (int)uv.X,
            UVY = (int)uv.Y,
            SizeX = (int)uvSize.X,
            SizeY = (int)uvSize.Y,
            Chanel = Chanel,
        };
        decal.SetTatooData(ToRect(offsetLimit), rotateEnable, scaleMin, offsetPercent, rotatePercent, scalePercent);
        using (Edit(faceR))
            WriteDecal(id, decal, id == FaceRegion.EyeIris ? EyeTexSize : FaceTexSize);
    }

    public void SetColor(SkinnedRenderer faceR, int id, Color color)
    {
        using (Edit(faceR))
            _propery.SetColor(_ColorIndexId[id], color);
    }

    public void SetSmoothness(SkinnedRenderer faceR, int id, float value)
    {
        using (Edit(faceR))
            _propery.SetFloat(_SmoothnessId[id], value);
    }

    /// <summary>Removes a region's decal. The sizes are not used.</summary>
    public void ClearStyle(SkinnedRenderer faceR, int id, int sizeX, int sizeY)
    {
        using (Edit(faceR))
            WriteDecal(id, null, FaceTexSize);
    }

    public void ClearAllStyle(SkinnedRenderer faceR)
    {
        foreach (int id in FaceRegion.All)
            ClearStyle(faceR, id, 0, 0);
    }

    /// <summary>Highlights the area that a drag will change, on every face that shares the material.</summary>
    public void ShowBlendArea(SkinnedRenderer faceR, Texture? tex, Vector4 Chanel)
    {
        SceneMaterial? material = faceR.SharedMaterial;
        if (material == null)
            return;
        material.SetTexture(_BlendShapeRangeIndex, tex);
        material.SetVector(_CurrentUsedChanelIndex, Chanel);
    }

    /// <param name="uvInfo">A position that is only stored in x and y, and the decal's place in z and w.</param>
    public void SetFaceDataInfo(
        bool isValid,
        int id,
        Texture? CurUsedTex,
        Vector4 uvInfo,
        Vector2 uvSize,
        Vector4 chanel,
        Color color,
        float smoothness
    ) =>
        FaceDataInfo[id]
            .SetValue(
                isValid,
                CurUsedTex,
                id,
                (int)uvInfo.X,
                (int)uvInfo.Y,
                (int)uvInfo.Z,
                (int)uvInfo.W,
                (int)uvSize.X,
                (int)uvSize.Y,
                chanel,
                color,
                smoothness
            );

    public void SetTatooData(
        int id,
        Vector4 uvOffsetLimit,
        bool rotateEnable,
        float scaleMin,
        Vector2 uvOffsetPercent,
        float uvRotatePercent,
        float uvScalePercent
    ) =>
        FaceDataInfo[id]
            .SetTatooData(
                ToRect(uvOffsetLimit),
                rotateEnable,
                scaleMin,
                uvOffsetPercent,
                uvRotatePercent,
                uvScalePercent
            );

    /// <summary>Empties the face description.</summary>
    public void InitFaceDataInfo()
    {
        foreach (FaceShapeData region in FaceDataInfo.Values)
            region.SetValid(false);
    }

    /// <summary>Bakes the face description into the texture of this face id, and gives that to the renderer.</summary>
    /// <param name="isMultiMats">True if the eyes have a material of their own. The iris is then not baked.</param>
    public void SetStyleGameNew(SkinnedRenderer faceR, string? faceId = "", bool isMultiMats = false)
    {
        if (string.IsNullOrEmpty(faceId))
            return;
        if (_CreateFaceMaterial == null)
        {
            DebugLog.Error("Create Face Material is null!");
            return;
        }
        RenderTexture baked = Bake(faceR, faceId, _CreateFaceMaterial, isMultiMats);
        using (Edit(faceR))
        {
            if (isMultiMats && Described(FaceRegion.EyeIris) is { } iris)
            {
                WriteDecal(FaceRegion.EyeIris, iris, EyeTexSize);
                _propery.SetColor(_ColorIndexId[FaceRegion.EyeIris], iris.Color);
            }
            _propery.SetTexture(_FaceDetailTexIndex, baked);
        }
    }

    /// <summary>Frees the baked texture of a face id. The flag is not used.</summary>
    public void DestroyFaceGame(string faceId, bool isMultiMats = false)
    {
        if (GameUsedRenderTex.Remove(faceId, out RenderTexture? baked))
            DestroyOveride(baked);
    }

    public void DestroyOveride(StageObject? usedObj) => StageObject.Destroy(usedObj);

    public void DestroyFace() { }

    public void ExitFaceShaping() { }

    private RenderTexture Bake(SkinnedRenderer faceR, string faceId, SceneMaterial oven, bool isMultiMats)
    {
        SceneMaterial? face = faceR.SharedMaterials.LastOrDefault(m => m != null && m.Shader.Name == FaceShader);
        Texture? source = null;
        if (face != null)
            oven.MainTexture = source = face.MainTexture;
        foreach (int id in FaceRegion.All)
            UpdateMtrByFaceData(id, oven, FaceTexSize, isClear: isMultiMats && id == FaceRegion.EyeIris);

        RenderTexture target = TargetOf(faceId);
        RenderTexture? active = RenderTexture.Active;
        StageHost.Current.Graphics.Blit(source, target, oven);
        RenderTexture.Active = active;
        return target;
    }

    private RenderTexture TargetOf(string faceId)
    {
        RenderTexture? kept = GameUsedRenderTex.GetValueOrDefault(faceId);
        if (kept != null && kept is { Width: BakedSize, Height: BakedSize })
            return kept;
        DestroyFaceGame(faceId);
        return GameUsedRenderTex[faceId] = new(BakedSize, BakedSize, depthBits: 0, mipmaps: true)
        {
            Name = faceId,
            Anisotropy = 8,
        };
    }

    private void UpdateMtrByFaceData(int id, SceneMaterial mtr, int baseSize, bool isClear)
    {
        FaceShapeData? decal = isClear ? null : Described(id);
        WriteDecal(id, decal, baseSize, mtr.SetTexture, mtr.SetVector);
        mtr.SetColor(_ColorIndexId[id], decal?.Color ?? Color.Black);
        mtr.SetFloat(_SmoothnessId[id], decal?.Smoothness ?? 1f);
    }

    /// <summary>Returns the description of a region, or null if it has no decal.</summary>
    private FaceShapeData? Described(int id) =>
        FaceDataInfo.GetValueOrDefault(id) is { IsValid: true } decal && decal.CurUsedTex != null ? decal : null;

    private void WriteDecal(int id, FaceShapeData? decal, int baseSize) =>
        WriteDecal(id, decal, baseSize, _propery.SetTexture, _propery.SetVector);

    /// <summary>Writes a decal's texture, placement and channels. A null decal switches the region off.</summary>
    private void WriteDecal(
        int id,
        FaceShapeData? decal,
        int baseSize,
        Action<int, Texture> setTexture,
        Action<int, Vector4> setVector
    )
    {
        setTexture(_TextureIndexId[id], decal is null || decal.CurUsedTex == null ? Texture2D.Black : decal.CurUsedTex);
        setVector(
            _TextureSTId[id - FaceRegion.Lower],
            decal?.CalculateTextureST(baseSize, baseSize) ?? new(1, 1, 0, 0)
        );
        setVector(_VectorIndexId[id], decal?.Chanel ?? Vector4.Zero);
        if (id != FaceRegion.Tattoo)
            return;
        Vector4 matrix = new(1, 0, 0, 1);
        Vector4 translation = Vector4.Zero;
        decal?.CalculateTextureUVTransform(baseSize, baseSize, out matrix, out translation);
        setVector(TattooMatrixId, matrix);
        setVector(TattooTranslationId, translation);
    }

    private BlockEdit Edit(Renderer renderer) => new(renderer, _propery);

    private static Rect ToRect(Vector4 v) => new(v.X, v.Y, v.Z, v.W);
}
