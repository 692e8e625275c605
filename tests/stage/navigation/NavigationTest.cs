using Stage;
using Stage.Navigation;

namespace Stage.Tests;

/// <summary>A host with a level ground from (0, 0) to (20, 20), on which a test builds before it bakes.</summary>
public abstract class NavigationTest : HostTest
{
    protected readonly NavBaker Baker = new();

    protected NavigationTest() => Block(0, 0, 20, 20, -1, 0);

    protected static Matrix4x4 Box(float left, float near, float right, float far, float bottom = -1, float top = 3) =>
        Matrix4x4.Trs(
            new Vector3(left + right, bottom + top, near + far) / 2,
            Quaternion.Identity,
            new(right - left, top - bottom, far - near)
        );

    protected void Block(float left, float near, float right, float far, float bottom = 0, float top = 3) =>
        Baker.AddBox(Box(left, near, right, far, bottom, top));

    protected NavSurface Bake(NavBakeSettings? settings = null)
    {
        NavSurface surface = new SceneObject("Surface").AddComponent<NavSurface>();
        surface.Data = Baker.Bake(settings ?? new());
        return surface;
    }

    protected static NavPath PathBetween(Vector3 from, Vector3 to, NavFilter? filter = null)
    {
        NavPath path = new();
        NavMesh.CalculatePath(from, to, filter ?? new(), path);
        return path;
    }

    protected static float LengthOf(NavPath path) => path.Corners.Zip(path.Corners.Skip(1), Vector3.Distance).Sum();

    protected static void AssertNear(Vector3 expected, Vector3 actual, float tolerance = 0.02f) =>
        Assert.True(Vector3.Distance(expected, actual) <= tolerance, $"expected {expected}, got {actual}");
}
