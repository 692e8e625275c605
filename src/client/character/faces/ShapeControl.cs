/*
 * Paints face decals in two ways and recolours the face and hair. SetStyle gives a region a
 * texture of its own, remembers it in _TextureUsed and assigns it to the material that GetMats
 * picks, where SetColor and SetSmoothness also write. SetStyleGame instead adds region after
 * region to the single usedGameTexture, and assigns it on the call marked finished. Both copy from
 * the atlas, so CurUsedTexture must be set first, for instance through InitMaterial. Since the
 * materials are shared, a change shows on other renderers that use them too.
 */
using static FaceShaping.HairProperties;

namespace FaceShaping;

/// <summary>
/// Edits the face of the character creation scene. Unlike <see cref="FSInterface"/>, it paints decals on the CPU and
/// writes into the shared materials.
/// </summary>
public class ShapeControl : ScriptComponent
{
    /// <summary>
    /// Places on the face are given on a square of this side. CopyPartPixels divides by it to fit
    /// them to a smaller texture.
    /// </summary>
    private const int FaceSize = FSInterface.FaceTexSize;
    private const int SmallSize = 512;
    private const int IrisMaterial = 2;

    public SkinnedRenderer? FaceRenderer;
    public SkinnedRenderer? HairRenderer;

    /// <summary>The red of each pixel is the key of the face area there.</summary>
    public Texture2D? MaskTexture;

    /// <summary>The atlas that decals are copied from.</summary>
    public Texture2D? CurUsedTexture;

    /// <summary>The texture that <see cref="SetStyleGame"/> is composing.</summary>
    public Texture2D? usedGameTexture;

    // Content and scripts may set these; nothing reads them.
    public MeshCollider? colider;
    public SceneMaterial? GameUsedMats;
    public SceneMaterial? MatDiffuse;
    public SceneMaterial? MatBlur;
    public RenderTexture? RT1;
    public RenderTexture? RT2;

    /// <summary>
    /// Holds the texture last painted by SetStyle for a region, so that the next call for that
    /// region can destroy it.
    /// </summary>
    private readonly Dictionary<int, Texture2D> _TextureUsed = [];
    /// <summary>
    /// These four maps have the keys 9 to 14, so region 10 leads to the id of "_Mask10". Any other
    /// key throws when it is looked up.
    /// </summary>
    private Dictionary<int, int> _TextureIndexId = [];
    private Dictionary<int, int> _VectorIndexId = [];
    private Dictionary<int, int> _ColorIndexId = [];
    private Dictionary<int, int> _SmoothnessId = [];

    public ShapeControl() => InitIndex();

    public void InitIndex()
    {
        _TextureIndexId = FaceRegion.PropertyIds("_Mask");
        _VectorIndexId = FaceRegion.PropertyIds("_Chanel");
        _ColorIndexId = FaceRegion.PropertyIds("_Color");
        _SmoothnessId = FaceRegion.PropertyIds("_Roughness");
    }

    /// <summary>
    /// Null, or an object that is not a Texture2D, clears the mask. InputHandle then logs an error
    /// on a touch and picks no area.
    /// </summary>
    public void SetMaskTexture(StageObject? texture)
    {
        MaskTexture = texture as Texture2D;
        if (FaceRenderer != null && FaceRenderer.SharedMaterial != null)
            FaceRenderer.SharedMaterial.SetTexture(FSInterface._BlendShapeRangeIndex, MaskTexture);
    }

    public void InitMaterial(StageObject? texture) => CurUsedTexture = texture as Texture2D;

    public void SetBlendShapeWeight(int index1, int index2, int value) =>
        FSInterface.SetSlider(FaceRenderer, index1, index2, value);

    /// <summary>Paints a region's decal from the atlas at (posX, posY) onto the face at (uvX, uvY).</summary>
    public void SetStyle(int id, int posX, int posY, int uvX, int uvY, int sizeX, int sizeY, Vector4 Chanel)
    {
        // The region and the atlas are checked before anything is destroyed: an unknown id or a
        // missing atlas throws here and leaves the earlier decal in place.
        int maskId = _TextureIndexId[id];
        Texture2D atlas = Atlas;
        if (_TextureUsed.Remove(id, out Texture2D? earlier))
            Destroy(earlier);
        // The iris texture holds only the decal, in a square of its longer side: a 200 x 120 decal
        // gets 200 x 200.
        int size = id switch
        {
            FaceRegion.EyeIris => Math.Max(sizeX, sizeY),
            FaceRegion.Tattoo => SmallSize,
            _ => FaceSize,
        };
        // An iris decal goes into the corner at (0, 0), and its uvX and uvY are ignored. Other
        // decals keep their place on the face. Only the place is scaled, not the block, which
        // stays sizeX by sizeY.
        Texture2D painted = _TextureUsed[id] = GetBlackTexture2D(size, size);
        if (id == FaceRegion.EyeIris)
            CopyPartPixels(atlas, posX, posY, painted, 0, 0, sizeX, sizeY, FaceSize);
        else
            CopyPartPixels(atlas, posX, posY, painted, uvX, uvY, sizeX, sizeY, size);

        // Without a material the painted texture still stays in _TextureUsed, where the next call
        // for this region finds and destroys it.
        SceneMaterial? material = GetMats(id);
        if (material == null)
            return;
        material.SetTexture(maskId, painted);
        material.SetVector(_VectorIndexId[id], Chanel);
    }

    public void SetColor(int id, Color color)
    {
        SceneMaterial? material = GetMats(id);
        if (material != null)
            material.SetColor(_ColorIndexId[id], color);
    }

    public void SetSmoothness(int id, int value)
    {
        SceneMaterial? material = GetMats(id);
        if (material != null)
            material.SetFloat(_SmoothnessId[id], value);
    }

    /// <summary>Returns the material that shows a region: the third for the iris, the first for all others.</summary>
    public SceneMaterial? GetMats(int id) =>
        FaceRenderer == null
            ? null
            : FaceRenderer.SharedMaterials.ElementAtOrDefault(id == FaceRegion.EyeIris ? IrisMaterial : 0);

    /// <summary>
    /// Adds one region to the texture being composed. With <paramref name="finished"/> the texture goes to the face's
    /// first material, and the next call starts a new one.
    /// </summary>
    public void SetStyleGame(
        SkinnedRenderer faceR,
        int id,
        int posX,
        int posY,
        int uvX,
        int uvY,
        int sizeX,
        int sizeY,
        Vector4 Chanel,
        Color color,
        float smoothness,
        bool finished = false,
        bool isMainPlayer = true
    )
    {
        // The size counts only on the call that starts a texture; later calls add to the one in
        // progress, whatever isMainPlayer says. The uv place is not rescaled here, so it must be
        // in pixels of that texture.
        int size = isMainPlayer ? FaceSize : SmallSize;
        if (usedGameTexture == null)
            usedGameTexture = GetBlackTexture2D(size, size);
        CopyPartPixelsGame(Atlas, posX, posY, usedGameTexture, uvX, uvY, sizeX, sizeY, Chanel, color);
        if (!finished)
            return;
        // Applied once, after the last region, because CopyPartPixelsGame only changes the pixels
        // and does not apply them.
        usedGameTexture.Apply();
        if (faceR.SharedMaterial != null)
            faceR.SharedMaterial.SetTexture(FSInterface._FaceDetailTexIndex, usedGameTexture);
        else
            DebugLog.Error("GameUsedMats == null");
        // Only the reference is dropped. The texture must not be destroyed here, because the
        // face's material now shows it.
        usedGameTexture = null;
    }

    public void SetHairColorFactor(float value1, float value2)
    {
        // With 0.5 and 0.505 the gap is below 0.015, so WriteFactors writes 0.49 and 0.515, with
        // the size flag 0. Swapped, they give 0.515 and 0.49, with the flag 1.
        foreach (SceneMaterial material in HairMaterials)
            WriteFactors(value1, value2, material.SetFloat);
    }

    public void SetHairColor1(Color color) => SetHairColor(hairDiffuseColor1Index, hairSpecularColor1Index, color);

    public void SetHairColor2(Color color) => SetHairColor(hairDiffuseColor2Index, hairSpecularColor2Index, color);

    public void SetHairSmoothness(float value)
    {
        foreach (SceneMaterial material in HairMaterials)
            material.SetFloat(hairSmoothnessIndex, value);
    }

    /// <summary>Copies a block of pixels. The place in the second texture is scaled by factor / 1024.</summary>
    public void CopyPartPixels(
        Texture2D tex1,
        int x1,
        int y1,
        Texture2D tex2,
        int x2,
        int y2,
        int width,
        int height,
        int factor
    )
    {
        Color[] block = tex1.GetPixels(x1, y1, width, height);
        // Multiplying comes first because this is integer division: 300 * 512 / 1024 is 150, while
        // 300 / 1024 would already be 0.
        tex2.SetPixels(x2 * factor / FaceSize, y2 * factor / FaceSize, width, height, block);
        tex2.Apply();
    }

    /// <summary>Returns a new texture of transparent black.</summary>
    public Texture2D GetBlackTexture2D(int width, int height)
    {
        Texture2D black = new(width, height);
        // Remembered because ReadPixels needs the temporary target to be the active one. It is put
        // back before the target is released, so later drawing is not left pointing at it.
        RenderTexture? active = RenderTexture.Active;
        RenderTexture target = RenderTexture.GetTemporary(width, height, depthBits: 24);
        SceneMaterial fill = new(Shader.Find("Tools/GetBlackImg")!);
        StageHost.Current.Graphics.Blit(null, target, fill);
        black.ReadPixels(new(0, 0, width, height), 0, 0);
        black.Apply();
        RenderTexture.Active = active;
        RenderTexture.ReleaseTemporary(target);
        DestroyNow(fill);
        return black;
    }

    public void InitSSSValue() { }

    public void Clean() { }

    private Texture2D Atlas =>
        CurUsedTexture != null ? CurUsedTexture : throw new InvalidOperationException($"{Name} has no CurUsedTexture.");

    /// <summary>
    /// Yields nothing without a hair renderer and skips empty slots, so the hair setters then do
    /// nothing instead of throwing.
    /// </summary>
    private IEnumerable<SceneMaterial> HairMaterials =>
        HairRenderer == null
            ? []
            : HairRenderer.SharedMaterials.Where(material => material != null).Cast<SceneMaterial>();

    private static void CopyPartPixelsGame(
        Texture2D atlas,
        int posX,
        int posY,
        Texture2D face,
        int uvX,
        int uvY,
        int sizeX,
        int sizeY,
        Vector4 channels,
        Color color
    )
    {
        Color[] decal = atlas.GetPixels(posX, posY, sizeX, sizeY);
        // Starts from what is already there, so overlapping regions add up. With channels (1, 0,
        // 0, 0), a decal pixel whose red is 0.5 adds half of the colour, alpha included.
        Color[] composed = face.GetPixels(uvX, uvY, sizeX, sizeY);
        for (int i = 0; i < composed.Length; i++)
            composed[i] += color * Vector4.Dot(channels, decal[i]);
        face.SetPixels(uvX, uvY, sizeX, sizeY, composed);
    }

    private void SetHairColor(int diffuseId, int specularId, Color color)
    {
        // The highlight is slightly shifted in hue, paler and brighter: HSV (0.5, 0.6, 0.7)
        // becomes about (0.51, 0.48, 0.82). The limits keep it in range, and a hue near 1 stops
        // there instead of wrapping round.
        Color.ToHsv(color, out float hue, out float saturation, out float value);
        Color highlight = Color.FromHsv(
            MathF.Min(1f, hue + 3f / 255f),
            MathF.Max(0f, saturation - 30f / 255f),
            MathF.Min(1f, value + 30f / 255f)
        );
        foreach (SceneMaterial material in HairMaterials)
        {
            material.SetColor(diffuseId, color);
            material.SetColor(specularId, highlight);
        }
    }
}
