/*
 * Gives a character a projected shadow by rendering it into a texture and letting the Projector on
 * the same object cast that texture. At start the shared settings are loaded, then a camera, its
 * texture and a private copy of the projector's material are made, unless content has already
 * assigned a camera. Either way the projector then copies the camera's view volume, so the picture
 * lands at the size it was taken. Destruction releases only what was created here.
 */
using Stage.Scenes;
using VQ.Manager;

/// <summary>
/// Draws the layer "Player" with a camera of its own and projects that picture onto the ground as its shadow.
/// </summary>
[Requires(typeof(Projector))]
public partial class ShadowProjector : ScriptComponent
{
    /// <summary>
    /// "Player" is listed too, so the shadow does not fall on the characters that cast it. The list
    /// applies only with a created camera; otherwise the projector keeps its own mask.
    /// </summary>
    private static readonly string[] IgnoredLayers =
    [
        "ShadowCaster",
        "Npc",
        "Water",
        "Monster",
        "Player",
        "UI",
        "TransparentFX",
        "FarObj",
        "Object",
        "Pet",
        "OtherPlayer",
        "Quest",
        "CameraCollisionObj",
        "CG",
        "Default",
        "Sky",
    ];

    /// <summary>
    /// Loaded by the first projector that starts and reused by later ones. A failed load leaves it
    /// null, so the next projector tries again.
    /// </summary>
    [PerHost]
    private static ShadowProjectorData? _shadowProjectorData;

    /// <summary>If content sets a camera, it also sets up the texture and the material.</summary>
    public Camera? _lightCamera;
    public Shader? shadowReplaceShader;

    /// <summary>
    /// Set only by AddCamera, so WhenDestroyed reads null as a sign that the camera belongs to
    /// content and must stay.
    /// </summary>
    private RenderTexture? _shadowTex;
    private SceneMaterial? cloneMaterial;

    protected override void WhenStarted()
    {
        if (_shadowProjectorData == null)
            _shadowProjectorData = VQ_ResourceManager.LoadAssetData<ShadowProjectorData>("ShadowProjectorData");
        if (_shadowProjectorData == null)
        {
            DebugLog.Error("未加载到 ShadowProjectorData,请检查");
            return;
        }
        Projector projector = GetComponent<Projector>()!;
        if (_lightCamera == null)
        {
            // This must come before the material is set up, because it creates the texture
            // assigned there.
            _lightCamera = AddCamera(_shadowProjectorData);
            if (projector.Material != null)
            {
                // The copy keeps this projector's texture out of the material it was authored
                // with, which others may share.
                projector.Material = cloneMaterial = new(projector.Material) { HideFlags = HideFlags.HideAndDontSave };
                cloneMaterial.SetTexture("_ShadowTex", _shadowTex);
            }
            projector.IgnoreLayers = Layers.GetMask(IgnoredLayers);
        }
        projector.Aspect = _lightCamera.Aspect;
        projector.OrthographicSize = _lightCamera.OrthographicSize;
        projector.NearClip = _lightCamera.NearClip;
        projector.FarClip = _lightCamera.FarClip;
    }

    protected override void WhenDestroyed()
    {
        Destroy(cloneMaterial);
        if (_shadowTex == null)
            return;
        // A camera that has lost its texture would draw onto the screen.
        Destroy(_lightCamera);
        Destroy(_shadowTex);
    }

    private Camera AddCamera(ShadowProjectorData data)
    {
        _shadowTex = new(data.RT_width, data.RT_height, data.RT_depth, data.RT_format)
        {
            Name = "Player Shadow",
            FilterMode = data.filterMode,
        };
        CameraData settings = Owner.AddComponent<CameraData>();
        settings.uiRenderType = UIRenderType.Other;
        settings.RendersShadows = false;
        Camera camera = Owner.AddComponent<Camera>();
        camera.AllowHdr = data.allowHDR;
        camera.AllowMultisampling = data.allowMSAA;
        camera.Orthographic = data.orthographic;
        camera.NearClip = data.nearClipPlane;
        camera.FarClip = data.farClipPlane;
        // With the default data, build index 1 gives 4 and any other scene 7. WhenStarted passes
        // the result on to the projector.
        camera.OrthographicSize =
            SceneManager.ActiveScene.BuildIndex == 1 ? data.orthographicSize_1 : data.orthographicSize_2;
        camera.CullingMask = Layers.GetMask("Player");
        camera.ClearFlags = data.clearFlags;
        camera.BackgroundColor = data.backgroundColor;
        camera.TargetTexture = _shadowTex;
        camera.SetReplacementShader(shadowReplaceShader, "RenderType");
        return camera;
    }
}
