/*
 * Drops a hundred jointed dolls on hilly ground, runs the physics for 12 seconds and checks that
 * they sleep, lie on the surface and have knees bent only one way. The test calls Physics.Simulate
 * itself and gives the visible terrain its data only afterwards, then hands the bones to Draw.
 * Draw hangs a stretched sphere on each bone and renders one picture, which is saved only when
 * KEEP_PICTURES is set.
 */
using Stage;
using static Stage.Tests.Props;

namespace Stage.Tests;

public sealed class RagdollDrawnTests() : DrawnTest(1280, 720)
{
    [Fact]
    public void A_hundred_pushed_ragdolls_come_to_rest_on_terrain_with_their_knees_bent_backwards()
    {
        Random random = new(3);
        TerrainData hills = Hills();
        Terrain land = Ground(hills, asMesh: false).Owner.AddComponent<Terrain>();
        List<RigidBody> bones = [];
        for (int i = 0; i < 100; i++)
        {
            // Ten dolls to a row, 3 m apart: i = 27 stands at x = 6 + 7 * 3 = 27 and z = 6 + 2 * 3
            // = 12. Dividing by 40 turns metres into the 0 to 1 range of the height lookup.
            Vector3 place = new(6 + i % 10 * 3, 0, 6 + i / 10 * 3);
            RigidBody[] doll = Ragdoll(
                place with
                {
                    Y = hills.GetInterpolatedHeight(place.X / 40, place.Z / 40) + 0.1f,
                }
            );
            doll[1].AddForce(Quaternion.Euler(-20, random.Between(0, 360), 0) * Vector3.Forward * 3000);
            bones.AddRange(doll);
        }
        for (int step = 0; step < 600; step++)
            Physics.Simulate(0.02f);

        hills.Layers = [new() { Color = new(0.4f, 0.6f, 0.3f) }];
        land.Data = hills;
        // Drawn before the assertions, so that a failing run still leaves its picture.
        Draw(bones);
        Assert.Equal(0, bones.Count(bone => !bone.IsSleeping()));
        Assert.All(
            bones,
            bone => Assert.InRange(bone.WorldCenterOfMass.Y - land.SampleHeight(bone.WorldCenterOfMass), 0.02f, 1f)
        );
        RigidBody[] calves = [.. bones.Where(bone => bone.Name == "Calf")];
        // Up turned by the calf's local rotation gives the bend about X: at 45 degrees Y and Z are
        // both 0.707, and atan2 returns 45. The pattern always matches and only names the value.
        float[] bends =
        [
            .. calves.Select(calf =>
                (calf.Node.LocalRotation * Vector3.Up) is var up ? MathF.Atan2(up.Z, up.Y) * Maths.RadToDeg : 0
            ),
        ];
        Assert.All(bends, bend => Assert.InRange(bend, -8, 88));
        // Straight legs alone would pass the range check, so at least one knee must be clearly
        // bent.
        Assert.Contains(bends, bend => bend > 45);
        Assert.All(calves, calf => Props.AssertNear(new(0, -0.45f, 0), calf.Node.LocalPosition, 0.03f));
    }

    /// <summary>Draws the colliders for a look by eye. Shoes and noses show which way the dolls face.</summary>
    private void Draw(List<RigidBody> bones)
    {
        Mesh ball = LitSceneDrawnTests.Sphere(8);
        SceneMaterial skin = new(Shader.Find("Stage/Lit")!) { Color = new(0.9f, 0.45f, 0.2f) };
        foreach (RigidBody bone in bones)
        {
            Show(
                bone,
                bone.CenterOfMass,
                bone.GetComponent<Collider>() switch
                {
                    BoxCollider box => box.Size * 1.2f,
                    CapsuleCollider { Direction: 0 } arm => new(arm.Height, arm.Radius * 2, arm.Radius * 2),
                    CapsuleCollider leg => new(leg.Radius * 2, leg.Height, leg.Radius * 2),
                    _ => Vector3.One * 0.22f,
                }
            );
            if (bone.Name is "Calf" or "Head")
                Show(bone, new(0, bone.Name == "Calf" ? -0.47f : 0.1f, 0.09f), new(0.07f, 0.06f, 0.22f));
        }
        Light sun = Add<Light>(Vector3.Zero);
        (sun.Type, sun.Shadows, sun.Node.EulerAngles) = (LightType.Directional, LightShadows.Soft, new(50, 40, 0));
        Add<Camera>(new(13, 3.5f, 3)).Node.EulerAngles = new(27, 15, 0);
        Texture2D shot = Shot();
        if (Environment.GetEnvironmentVariable("KEEP_PICTURES") is { } folder)
            File.WriteAllBytes(Path.Combine(folder, "ragdolls.png"), shot.EncodeToPng());

        void Show(RigidBody bone, Vector3 center, Vector3 size)
        {
            MeshFilter part = Add<MeshFilter>(center);
            // Passing false keeps the local position, so center becomes an offset within the bone.
            part.Node.SetParent(bone.Node, false);
            part.Node.LocalScale = size / ball.Bounds.Size.X;
            part.SharedMesh = ball;
            part.Owner.AddComponent<MeshRenderer>().SharedMaterial = skin;
        }
    }
}
