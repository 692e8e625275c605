/// <summary>
/// Gives a water surface's material its light and, at the highest level, a picture of what lies under it. That picture
/// is rendered once a frame for each camera, and shared by all surfaces with the same layers.
/// </summary>
public partial class WaterComponent : QualityBase
{
    public const string mLightDirProperty = "_LightDir";
    public const string mLightColorProperty = "_LightColor";
    public const string mLightMatrixProperty = "_LightMatrix";
    public const string mEditorProperty = "_Editor";
    public const string mRefractionTexProperty = "_RefractionTex";
    public const string mRefractionOnMacro = "RefractionOn";
    public const string mRefractionOffMacro = "RefractionOff";
    public const string mLightName = "Water Light";
    private const int WaterLayer = 4;

    /// <summary>The frame and the culling mask of a texture's last render.</summary>
    private readonly record struct RenderStatus(int Frame, int Layer);

    // The first two are keyed by the viewing camera.
    [PerHost]
    private static Dictionary<Camera, Camera> mCameraDic = [];

    [PerHost]
    private static Dictionary<Camera, RenderTexture> mRenderTextureDic = [];

    [PerHost]
    private static Dictionary<RenderTexture, RenderStatus> mRenderStutasDic = [];

    /// <summary>If null, the light of the object named "Water Light" is used.</summary>
    public Light? _light;

    /// <summary>The mask of the layers that show through the water. Without any there is no refraction.</summary>
    public int _RefractionLayer;

    private SceneMaterial? mMaterial;

    public bool refraction => _RefractionLayer != 0 && QualityLevel > EQualityLevel.middle;

    [NotAuthored]
    public override EQualityLevel QualityLevel
    {
        get => base.QualityLevel;
        set
        {
            base.QualityLevel = value;
            init();
            if (mMaterial != null)
            {
                mMaterial.SetKeyword(mRefractionOnMacro, refraction);
                mMaterial.SetKeyword(mRefractionOffMacro, !refraction);
            }
            if (!refraction)
                Clear();
        }
    }

    /// <summary>
    /// Releases the refraction cameras and textures of all surfaces. They are made again when needed.
    /// </summary>
    public override void Clear()
    {
        foreach (Camera viewer in mCameraDic.Keys.ToArray())
            Forget(viewer);
    }

    public void init()
    {
        if (mMaterial == null)
        {
            MeshRenderer? surface = GetComponent<MeshRenderer>();
            if (surface == null || surface.Material == null)
                return;
            mMaterial = surface.Material;
            mMaterial.SetFloat(mEditorProperty, 1f);
            surface.WillRender -= Refract;
            surface.WillRender += Refract;
        }
        setLightData();
    }

    public void setLightData()
    {
        if (mMaterial == null)
            return;
        if (_light == null && SceneObject.Find(mLightName) is var named && named != null)
            _light = named.GetComponent<Light>();
        if (_light == null)
            return;
        Vector3 position = _light.Node.Position;
        bool isDirectional = _light.Type == LightType.Directional;
        Vector3 source = isDirectional ? -_light.Node.Forward : position;
        float scale = _light.Range == 0f ? 1f : 1f / _light.Range;
        mMaterial.SetVector(mLightDirProperty, new(source.X, source.Y, source.Z, isDirectional ? 0f : 1f));
        mMaterial.SetVector(mLightColorProperty, _light.Color);
        mMaterial.SetMatrix(mLightMatrixProperty, Matrix4x4.Trs(position, Quaternion.Identity, Vector3.One * scale));
    }

    private void Refract(Camera viewer)
    {
        // A surface that is not on the water layer is seen by the refraction camera too, which must not recurse.
        if (!IsActiveAndEnabled || !refraction || mMaterial == null || mCameraDic.ContainsValue(viewer))
            return;
        if (!mCameraDic.TryGetValue(viewer, out Camera? camera) || camera == null || !Fits(viewer))
            camera = Prepare(viewer);
        camera.Node.Parent = viewer.Node.Parent;
        camera.Node.Position = viewer.Node.Position;
        camera.Node.Rotation = viewer.Node.Rotation;
        camera.CullingMask = _RefractionLayer & ~(1 << WaterLayer);

        RenderTexture texture = mRenderTextureDic[viewer];
        RenderStatus status = new(Time.FrameCount, camera.CullingMask);
        if (mRenderStutasDic[texture] != status)
        {
            mRenderStutasDic[texture] = status;
            RenderTexture? before = camera.TargetTexture;
            camera.TargetTexture = texture;
            camera.Render();
            camera.TargetTexture = before;
        }
        mMaterial.SetTexture(mRefractionTexProperty, texture);
    }

    /// <summary>False once the window has been resized.</summary>
    private static bool Fits(Camera viewer) =>
        mRenderTextureDic[viewer] is var texture
        && (texture.Width, texture.Height) == (viewer.PixelWidth, viewer.PixelHeight);

    /// <summary>Makes the refraction camera and texture of a viewing camera.</summary>
    private static Camera Prepare(Camera viewer)
    {
        foreach (Camera stale in mCameraDic.Keys.Where(other => other == null || other == viewer).ToArray())
            Forget(stale);
        SceneObject owner = new("_ReflectionCamera_" + viewer.Name) { HideFlags = HideFlags.HideAndDontSave };
        Camera camera = owner.AddComponent<Camera>();
        camera.Enabled = false;
        camera.ClearFlags = viewer.ClearFlags;
        camera.BackgroundColor = viewer.BackgroundColor;
        camera.FarClip = viewer.FarClip;
        camera.NearClip = viewer.NearClip;
        camera.Orthographic = viewer.Orthographic;
        camera.FieldOfView = viewer.FieldOfView;
        camera.Aspect = viewer.Aspect;
        camera.OrthographicSize = viewer.OrthographicSize;

        RenderTexture texture = RenderTexture.GetTemporary(viewer.PixelWidth, viewer.PixelHeight, depthBits: 16);
        texture.Name = viewer.Name + " Water";
        mRenderTextureDic[viewer] = texture;
        mRenderStutasDic[texture] = new(-1, -1000);
        return mCameraDic[viewer] = camera;
    }

    private static void Forget(Camera viewer)
    {
        if (mCameraDic.Remove(viewer, out Camera? camera) && camera != null)
            DestroyNow(camera.Owner);
        if (!mRenderTextureDic.Remove(viewer, out RenderTexture? texture))
            return;
        mRenderStutasDic.Remove(texture);
        RenderTexture.ReleaseTemporary(texture);
    }
}
