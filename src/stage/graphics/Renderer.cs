namespace Stage;

/// <summary>Draws something where its object stands.</summary>
public abstract class Renderer : Component
{
    public bool Enabled { get; set; } = true;
    public SceneMaterial?[] SharedMaterials { get; set; } = [];
    [NotAuthored] public SceneMaterial? SharedMaterial { get => SharedMaterials.FirstOrDefault(); set => SharedMaterials = [value]; }
    /// <summary>Copies that belong to this renderer, made when first asked for.</summary>
    [NotAuthored] public SceneMaterial?[] Materials { get => throw new NotImplementedException(); set => throw new NotImplementedException(); }
    [NotAuthored] public SceneMaterial? Material { get => Materials.FirstOrDefault(); set => Materials = [value]; }
    public int SortingLayer { get; set; }
    public int SortingOrder { get; set; }
    public bool CastsShadows { get; set; } = true;
    public bool ReceivesShadows { get; set; } = true;
    /// <summary>Some camera saw it in the last frame.</summary>
    public bool IsVisible { get; internal set; }
    public abstract Bounds Bounds { get; }
    public void GetPropertyBlock(PropertyBlock into) => throw new NotImplementedException();
    public void SetPropertyBlock(PropertyBlock? block) => throw new NotImplementedException();
}

public enum LightType { Spot, Directional, Point, Area }
public enum LightShadows { None, Hard, Soft }

public sealed class Light : Behaviour
{
    public LightType Type { get; set; } = LightType.Point;
    public Color Color { get; set; } = Color.White;
    public float Intensity { get; set; } = 1f;
    public float Range { get; set; } = 10f;
    public float SpotAngle { get; set; } = 30f;
    public LightShadows Shadows { get; set; }
    public float ShadowStrength { get; set; } = 1f;
    public int CullingMask { get; set; } = -1;
}

public enum CameraClear { Skybox = 1, SolidColor = 2, Depth = 3, Nothing = 4 }

/// <summary>Draws what it sees to the window or a texture. Cameras of lower depth draw first.</summary>
public sealed class Camera : Behaviour
{
    /// <summary>The enabled camera tagged "MainCamera".</summary>
    public static Camera? Main => throw new NotImplementedException();

    public float Depth { get; set; }
    public CameraClear ClearFlags { get; set; } = CameraClear.Skybox;
    public Color BackgroundColor { get; set; } = new(0.19f, 0.3f, 0.47f, 0f);
    public int CullingMask { get; set; } = -1;
    public bool Orthographic { get; set; }
    public float OrthographicSize { get; set; } = 5f;
    /// <summary>Vertical, in degrees.</summary>
    public float FieldOfView { get; set; } = 60f;
    public float NearClip { get; set; } = 0.3f;
    public float FarClip { get; set; } = 1000f;
    public Rect Viewport { get; set; } = new(0, 0, 1, 1);
    public RenderTexture? TargetTexture { get; set; }
    public int PixelWidth => throw new NotImplementedException();
    public int PixelHeight => throw new NotImplementedException();
    public float Aspect => (float)PixelWidth / PixelHeight;
    public Matrix4x4 WorldToCamera => throw new NotImplementedException();
    public Matrix4x4 Projection => throw new NotImplementedException();
    public Vector3 WorldToScreenPoint(Vector3 point) => throw new NotImplementedException();
    public Vector3 WorldToViewportPoint(Vector3 point) => throw new NotImplementedException();
    public Vector3 ScreenToWorldPoint(Vector3 point) => throw new NotImplementedException();
    public Ray ScreenPointToRay(Vector3 point) => throw new NotImplementedException();
    public void Render() => throw new NotImplementedException();
}
