using AppFrame;
using Stage;

namespace Scripts.Tests;

/// <summary>
/// Draws the sample's hero as strips of six pictures, which KEEP_PICTURES keeps for a person to look at. The pictures
/// are compared with each other and not with stored ones, so the hero may be remodelled.
/// </summary>
public sealed class SampleHeroDrawnTests() : SampleTest((Width, Height))
{
    private const int Width = 280;
    private const int Height = 300;
    private const int Moments = 6;

    /// <summary>Far from the town, so that nothing else is in the picture.</summary>
    private static readonly Vector3 Studio = new(400, 0.05f, 0);

    private Camera camera = null!;
    private SceneNode pelvis = null!;

    /// <summary>The camera's place, relative to the ground below the hero's pelvis.</summary>
    private Vector3 viewpoint = new(0, 1.5f, -5);
    private float focusHeight = 0.85f;

    [Fact]
    public void The_hero_moves_falls_and_changes_its_look()
    {
        OpenStudio();
        DrawMotion();
        DrawLooks();
    }

    private void DrawMotion()
    {
        Play("moves:PlayByTime('Channel', 2, -1)", 25);
        Texture2D[] fade = Strip("fade", 1, "", "moves:StopClip()");
        AssertAllDiffer(fade);

        Play("speed = 4 wear { Weapon = 2 }", 25);
        AssertAllDiffer(Strip("attack", 2, "moves:Play('Slash1', 1)"));
        Play("speed = 0 hero:Dress(plain)", 50);
        AssertAllDiffer(Strip("hair", 4, "", "speed = 5", "", "speed = 0"));

        // With the state machine paused, the pose is the same before and after the fall.
        Play("", 50);
        Play("moves:Pause()", 25);
        string push = "ragdoll:AddForce(-hero.node.Forward, 1500)";
        Texture2D[] fall = Strip("ragdoll", 6, "", push, "", "", "", "ragdoll.Enabled = false");
        AssertAllDiffer(fall[..3]);
        Assert.InRange(Difference(fall[0], fall[5]), 0, Difference(fall[0], fall[4]) / 5);
    }

    private void DrawLooks()
    {
        Play("hero.facing = 165", 50);
        const string undo = "hero:Dress(plain)";
        Texture2D[] clothes = Strip(
            "dyes-and-parts",
            1,
            "",
            "wear { Cloth = 3, Scarf = 2, Trousers = 3 }",
            "wear { Outfit = 2 }",
            "wear { Hair = 2, HairColor = 2, Cloth = 2, Weapon = 2 }",
            "wear { Hair = 3, HairColor = 6, Skin = 5, Cloth = 4 }",
            undo
        );
        AssertAllDiffer(clothes);
        Assert.InRange(Difference(clothes[0], clothes[5]), 0, 0.002f);

        (viewpoint, focusHeight) = (new(0, 1.52f, -1.5f), 1.52f);
        Texture2D[] faces = Strip(
            "faces",
            1,
            "",
            "wear { Eyes = 2, Iris = 5, Brows = 2, Mouth = 2 }",
            "wear { EyeSize = 21, EyeSlant = 1, Jaw = 1, Nose = 21 }",
            "wear { Skin = 4, Marking = 3, Eyes = 3, Mouth = 3, HairColor = 3 }",
            "hero:Dress(hero.look, true)",
            undo
        );
        AssertAllDiffer(faces[..4]);
        Assert.InRange(Difference(faces[3], faces[4]), 0, 0.01f); // baked against live
        Assert.InRange(Difference(faces[0], faces[5]), 0, 0.002f);
    }

    private void OpenStudio()
    {
        Host.Graphics.Resize(192, 108);
        EnterTown();
        Host.Graphics.Resize(Width, Height);
        foreach (Behaviour view in StageObject.FindAll<Camera>().Concat<Behaviour>(StageObject.FindAll<Canvas>()))
            view.Enabled = false;
        camera = new SceneObject("Studio camera").AddComponent<Camera>();
        (camera.ClearFlags, camera.BackgroundColor) = (CameraClear.SolidColor, new(0.7f, 0.8f, 0.9f));
        camera.FieldOfView = 26;

        SceneObject floor = new("Floor");
        (floor.Node.Position, floor.Node.EulerAngles) = (Studio, new(90, 0, 0));
        floor.AddComponent<MeshFilter>().SharedMesh = Mesh.Quad(60, 8);
        floor.AddComponent<MeshRenderer>().SharedMaterial = new(Shader.Find("Stage/Lit")!) { Color = Color.Gray };
        BoxCollider ground = floor.AddComponent<BoxCollider>();
        (ground.Center, ground.Size) = (new(0, 0, 0.5f), new(60, 8, 1));

        Run(
            $$"""
            local Looks, Person = require 'World/Looks', require 'World/Person'
            hero = Person.New { id = 90, look = 0, attire = '', at = { x = {{Studio.X}}, z = 0 } }
            moves, ragdoll, plain = hero.animator, hero.node:GetComponent('CustomRagdoll'), hero.look
            hero.at = Vector3(hero.at.x, 0.05, 0) -- the land does not reach this far
            hero.facing, speed = 120, 0
            moves:Init()
            function wear(changes)
                local look = hero.look
                for name, value in pairs(changes) do look = Looks.With(look, name, value) end
                hero:Dress(look)
            end
            """
        );
        pelvis = SceneObject.Find("Person 90/Bip01 Pelvis")!.Node;
    }

    private static void Run(string code) =>
        ApplicationFrame.GetManager<LuaManager>("LuaManager")!.lua!.DoString(code, "test");

    /// <summary>Runs a line of Lua and then some frames, of which only the last is drawn.</summary>
    private void Play(string code, int frames)
    {
        Run(code);
        for (int left = frames; left > 0; left--)
        {
            Run("hero:MoveTo(hero.at + Vector3(speed * 0.04, 0, 0), 0.04)");
            Vector3 below = pelvis.Position with { Y = 0 };
            camera.Node.Position = below + viewpoint;
            camera.Node.LookAt(below with { Y = focusHeight });
            camera.Enabled = left == 1;
            Frames(1);
        }
    }

    /// <param name="steps">The Lua to run before each picture, as far as there is any.</param>
    private Texture2D[] Strip(string name, int framesApart, params string[] steps)
    {
        Texture2D[] pictures = new Texture2D[Moments];
        Texture2D strip = new(Width * Moments, Height, TextureFormat.Rgb8);
        for (int i = 0; i < Moments; i++)
        {
            Play(steps.ElementAtOrDefault(i) ?? "", framesApart);
            pictures[i] = Host.Graphics.Capture();
            strip.SetPixels(i * Width, 0, Width, Height, pictures[i].GetPixels());
        }
        KeepPicture(strip, name);
        return pictures;
    }

    private static void AssertAllDiffer(Texture2D[] pictures) =>
        Assert.All(pictures.Zip(pictures[1..], Difference), share => Assert.InRange(share, 0.004f, 1));

    /// <summary>Returns the share of the pixels that differ clearly.</summary>
    private static float Difference(Texture2D one, Texture2D other) =>
        one.GetPixels().Zip(other.GetPixels(), Distance).Count(distance => distance > 0.15f) / (float)(Width * Height);

    private static float Distance(Color a, Color b) => new Vector3(a.R - b.R, a.G - b.G, a.B - b.B).Length;
}
