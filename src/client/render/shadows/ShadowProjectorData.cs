/// <summary>The camera and render texture that every <see cref="ShadowProjector"/> sets up.</summary>
public class ShadowProjectorData : AssetObject
{
    public bool allowHDR;
    public bool allowMSAA;

    /// <summary>Kept for the content; the stage culls by frustum only.</summary>
    public bool useOcclusionCulling;
    public bool orthographic = true;
    public float nearClipPlane = 0.5f;
    public float farClipPlane = 100f;

    /// <summary>For the scene with build index 1.</summary>
    public float orthographicSize_1 = 4f;

    /// <summary>For all other scenes.</summary>
    public float orthographicSize_2 = 7f;
    public CameraClear clearFlags = CameraClear.SolidColor;
    public Color backgroundColor = Color.Clear;
    public int RT_width = 512;
    public int RT_height = 512;
    public int RT_depth;
    public TextureFormat RT_format = TextureFormat.Rgba8;
    public FilterMode filterMode = FilterMode.Bilinear;

    public override void OnSave() { }

    public override void OnLoad() { }

    public override void OnRelease() { }
}
