using Stage;
using Stage.Graphics;

namespace Stage.Tests;

public sealed class EffectLookTests() : DrawnTest(640, 360, ParticleTests.Effects)
{
    private static void AddCamera()
    {
        Camera camera = new SceneObject("Camera").AddComponent<Camera>();
        (camera.ClearFlags, camera.BackgroundColor) = (CameraClear.SolidColor, new(0.08f, 0.1f, 0.14f));
        camera.FieldOfView = 45;
        camera.Node.SetPositionAndRotation(new(0, 2.6f, -7), Quaternion.Euler(new Vector3(8, 0, 0)));
    }

    /// <summary>Shows fire, sparks, a sword's trail and rain, and returns what swings the sword each frame.</summary>
    private static Action AddEffects()
    {
        ParticleTests.Spawn("Fire").Node.Position = new(-3.3f, 0, 0);
        ParticleTests.Spawn("Sparks").Node.Position = new(0, 0.8f, 0);
        ParticleTests.Spawn("Rain").Node.Position = new(0, 0, 3);
        SceneNode sword = ParticleTests.Spawn("Slash").Node;
        sword.Position = new(3.2f, 1.4f, 0);
        return () => sword.Rotation = Quaternion.Euler(new Vector3(35, 0, 100 - Time.FrameCount * 28));
    }

    [Fact]
    public void Fire_sparks_rain_and_a_sword_trail_look_as_authored()
    {
        AddCamera();
        Action swing = AddEffects();
        for (int i = 0; i < 19; i++)
        {
            Frames(1);
            swing();
        }
        AssertLooksLike("effects", Shot());
    }

    [Fact]
    public void Fireworks_burst_in_their_colours_and_sparks_jump_over_a_floor_that_they_light()
    {
        AddCamera();
        RenderSettings.AmbientSkyColor = new(0.1f, 0.1f, 0.15f);
        SceneObject floor = new("Floor", typeof(BoxCollider), typeof(MeshFilter), typeof(MeshRenderer));
        floor.GetComponent<BoxCollider>()!.Size = new(10, 10, 0.1f);
        floor.GetComponent<MeshFilter>()!.SharedMesh = Mesh.Quad(10, 10);
        floor.GetComponent<MeshRenderer>()!.SharedMaterial = new(Shader.Find("Stage/Lit")!);
        floor.Node.Rotation = Quaternion.Euler(new Vector3(90, 0, 0));
        ParticleTests.Spawn("Firework").Node.Position = new(-1.5f, 0.2f, 2);
        ParticleTests.Spawn("Forge").Node.Position = new(1.6f, 0.6f, 0);
        Frames(57);
        AssertLooksLike("fireworks", Shot());
    }

    [Fact]
    public void Particles_trails_lines_and_submitted_geometry_make_no_garbage()
    {
        AddCamera();
        QualitySettings.AntiAliasing = 1;
        Frames(3);
        long start = GC.GetAllocatedBytesForCurrentThread();
        Frames(10);
        long empty = GC.GetAllocatedBytesForCurrentThread() - start;

        Action swing = AddEffects();
        LineRenderer line = new SceneObject("Line").AddComponent<LineRenderer>();
        (line.Positions, line.Loop) = ([Vector3.Zero, Vector3.One, Vector3.Up], true);
        DynamicGeometry beam = new();
        PropertyBlock block = new();
        block.SetColor("_Color", Color.Red);
        long BytesOf(int frames)
        {
            long before = GC.GetAllocatedBytesForCurrentThread();
            for (int i = 0; i < frames; i++)
            {
                beam.Clear();
                Ribbon ribbon = new(beam);
                ribbon.Add(Vector3.Zero, Vector3.Up, Color.White, 0);
                ribbon.Add(Vector3.Right, Vector3.Up, Color.White, 1);
                Host.Graphics.DrawGeometry(beam, line.SharedMaterial!, 0, block);
                swing();
                Host.Step();
            }
            return GC.GetAllocatedBytesForCurrentThread() - before;
        }
        BytesOf(20);
        long busy = Math.Min(BytesOf(10), BytesOf(10)); // a buffer may still grow once
        Assert.Equal(6 + 1 + 1 + 1, Host.Graphics.Stats.Draws); // effects, line, beam, and the copy to the screen
        Assert.InRange(busy, 0, empty);
    }
}
