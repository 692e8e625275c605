using Stage;
using Stage.Graphics;

namespace Tests;

/// <summary>The sample's town, packed and drawn.</summary>
public sealed class TownDrawnTests() : DrawnTest(960, 540, Content)
{
    private static readonly string Content = PackedContent.Of("sample/town");

    private static void Fill()
    {
        StageObject.Instantiate(PackagedResources.Load<SceneObject>("town/Town")!);
        SceneObject person = PackagedResources.Load<SceneObject>("town/Person")!;
        (float X, float Z, float Turn, Color Cloth)[] people = [(-2.5f, -6, 30, new(0.77f, 0.35f, 0.30f)), (-1.2f, -5, 215, new(0.36f, 0.50f, 0.65f)), (3.5f, -3, 300, new(0.90f, 0.72f, 0.35f)), (5, 4, 200, new(0.45f, 0.62f, 0.42f))];
        foreach (var (x, z, turn, color) in people)
        {
            SceneObject someone = StageObject.Instantiate(person);
            (someone.Node.Position, someone.Node.EulerAngles) = (new(x, 0, z), new(0, turn, 0));
            someone.GetComponent<MeshRenderer>()!.Materials[1]!.Color = color;
        }
    }

    [Theory]
    [InlineData("town-16-9", 960, 540)]
    [InlineData("town-4-3", 720, 540)]
    [InlineData("town-20-9", 1200, 540)]
    public void A_town_lies_under_sun_sky_and_fog(string picture, int width, int height)
    {
        Host.Graphics.Resize(width, height);
        Fill();
        SceneObject eye = new("Camera");
        Camera camera = eye.AddComponent<Camera>();
        eye.AddComponent<CameraData>().PostProcessing = true;
        (eye.Node.Position, eye.Node.EulerAngles, camera.FieldOfView) = (new(-3, 4.6f, -17), new(11, 8, 0), 45);

        AssertLooksLike(picture, Shot());
        Assert.DoesNotContain(Log, line => line.Kind == LogKind.Error);
    }
}
