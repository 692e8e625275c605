/*
 * Draws each SceneShape once in a single lit picture and compares it with the reference named
 * "shapes", where a hole or a face lit from the wrong side would show as a difference. A shape
 * added to the enum joins the picture by itself.
 */
using Stage;

namespace Stage.Tests;

public sealed class ReadyShapesDrawnTests() : DrawnTest(480, 180)
{
    [Fact]
    public void Ready_made_shapes_are_closed_and_lit_from_the_sun_s_side()
    {
        Camera camera = new SceneObject("Camera").AddComponent<Camera>();
        (camera.ClearFlags, camera.BackgroundColor, camera.FieldOfView) = (CameraClear.SolidColor, Color.Black, 35);
        camera.Node.SetPositionAndRotation(new(0, 3, -9), Quaternion.Euler(new Vector3(16, 0, 0)));
        Light sun = new SceneObject("Sun").AddComponent<Light>();
        (sun.Type, sun.Intensity) = (LightType.Directional, 0.6f);
        sun.Node.Rotation = Quaternion.Euler(new Vector3(45, 40, 0));
        foreach (SceneShape shape in Enum.GetValues<SceneShape>())
        {
            SceneNode made = SceneObject.CreateShape(shape).Node;
            // The plane lies below the others, which stand 1.5 apart by their enum value: value 2
            // lands at x = -0.3.
            made.Position = shape == SceneShape.Plane ? new(0, -1.1f, 0) : new((int)shape * 1.5f - 3.3f, 0, 0);
            if (shape == SceneShape.Cube)
                made.Rotation = Quaternion.Euler(new Vector3(0, 30, 0));
        }
        Frames(1);
        AssertLooksLike("shapes", Shot());
    }
}
