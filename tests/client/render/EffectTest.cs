using OrxPostProcess;
using Packer;
using Stage;
using Stage.Graphics;

namespace Client.Tests;

/// <summary>A game camera with the boot content's effect profile. The sample's town is packed too.</summary>
public abstract class EffectTest : HostTest
{
    [PerProcess]
    private static string? content;

    /// <param name="size">The size of the window. Null runs headless.</param>
    protected EffectTest((int Width, int Height)? size = null)
        : base(content ??= Pack(), size: size)
    {
        ScreenEffects.Install();
        Eye = new SceneObject("GameCamera") { Tag = "MainCamera" }.AddComponent<Camera>();
        Eye.ClearFlags = CameraClear.SolidColor;
        Eye.BackgroundColor = Color.Black;
        Eye.AllowMultisampling = false;
        Eye.Owner.AddComponent<CameraData>().PostProcessing = true;
        Eye.Owner.AddComponent<Volume>().SharedProfile = PackagedResources.Load<VolumeProfile>("effects/CameraEffects");
    }

    protected Camera Eye { get; set; }
    protected VolumeProfile Profile => Eye.GetComponent<Volume>()!.Profile!;

    /// <summary>Switches an effect of the camera's profile on, adding it if needed.</summary>
    protected T On<T>()
        where T : VolumeComponent
    {
        T effect = Profile.Add<T>();
        effect.Active = true;
        return effect;
    }

    /// <summary>A camera in the corner that has all the effects too.</summary>
    public static Camera AddSmallCamera()
    {
        Camera small = new SceneObject("Small").AddComponent<Camera>();
        (small.Depth, small.Viewport) = (1, new(0, 0, 0.2f, 0.2f));
        (small.ClearFlags, small.BackgroundColor) = (CameraClear.SolidColor, Color.Black);
        small.Owner.AddComponent<CameraData>().PostProcessing = true;
        return small;
    }

    /// <summary>Adds an unlit rectangle that faces the camera.</summary>
    protected static MeshRenderer Card(Vector3 position, float width, float height, Color color)
    {
        SceneObject card = new("Card");
        card.Node.Position = position;
        card.AddComponent<MeshFilter>().SharedMesh = Mesh.Quad(width, height);
        MeshRenderer renderer = card.AddComponent<MeshRenderer>();
        renderer.SharedMaterials = [new SceneMaterial(Shader.Find("Stage/Unlit")!) { Color = color }];
        return renderer;
    }

    private static string Pack()
    {
        _ = typeof(Main).Assembly; // content is checked against the classes that are loaded
        return PackedContent.From(
            source =>
            {
                foreach (string part in (string[])["town", "land", "environment", "shaders"])
                    Directory.CreateSymbolicLink(Path.Combine(source, part), Repository.File("sample/" + part));
            },
            Repository.File("content/boot")
        );
    }
}
