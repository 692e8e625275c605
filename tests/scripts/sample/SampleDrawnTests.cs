using Stage;

namespace Scripts.Tests;

/// <summary>
/// How the sample looks. The window is tiny but for the pictures, which also shows that the screens follow its size.
/// </summary>
public sealed class SampleDrawnTests() : SampleTest(Tiny)
{
    private static readonly (int Width, int Height) Tiny = (192, 108);

    private void Compare(string picture, int width, int height)
    {
        // A busy machine gets through a silent minute here, and the client's reconnection would close the mirror.
        foreach (SampleServer.HeroState player in Site.Game.Town.Players)
            Site.Game.Town.Walk(new(player, null), player.At);
        Frames(40); // camera and windows come to rest
        SceneObject.Find("Sails")!.Node.LocalRotation = Quaternion.Identity;
        HoldPeopleStill();
        HoldSceneryStill();
        Host.Graphics.Resize(width, height);
        Frames(2);
        DrawnTest.AssertLooksLike(picture, Shot());
        Host.Graphics.Resize(Tiny.Width, Tiny.Height);
        Frames(2);
    }

    private void HoldSceneryStill()
    {
        StepUntil(() => IsThere("SquareGrass") && IsThere("MeadowGrass"), "the chunks");
        foreach (MeshRenderer patch in StageObject.FindAll<MeshRenderer>())
            if (patch.SharedMaterial is { Shader.Name: "Sample/Grass" } grass)
                grass.SetVector("_WaveParams", Vector4.Zero);
        foreach (ParticleRenderer flames in StageObject.FindAll<ParticleRenderer>())
            flames.Enabled = false;
    }

    /// <summary>How far their breathing has got depends on how long the server took to answer.</summary>
    private static void HoldPeopleStill()
    {
        foreach (Animator person in StageObject.FindAll<Animator>())
        {
            foreach (Behaviour mover in person.GetComponents<Behaviour>())
                mover.Enabled = false;
            person.Controller!.AnimationClips[0].SampleAnimation(person.Owner, 0f);
            foreach (var springs in person.GetComponents<Ribbon.SpringManagerExtend>())
                springs.Clear();
        }
    }

    [Fact]
    public void Every_screen_fits_its_window()
    {
        Replay(SampleSite.FirstSteps[..^1]);
        Do("click 5,5");
        Compare("login", 1280, 720);
        Do("click Form/Enter", "click SafeArea/Skip");
        StepUntil(() => IsThere("NewsView") && IsThere("Chat/Lines") && TextOf("Chat/Lines") != "", "the greeting");
        Compare("news", 1280, 720);
        Do("click Window/Done");
        Frames(100); // the greeting's bubble goes
        Compare("town-16-9", 1280, 720);
        Compare("town-4-3", 960, 720);
        Compare("town-20-9", 1600, 720);
        Compare("town-9-18", 480, 960);
        Do("click SafeArea/Bag");
        Compare("bag", 1280, 720);
        Do("key Escape", "click SafeArea/Settings", "click Languages/SC");
        Compare("settings", 1280, 720);
        Do("key Escape", "click Solid/Mirror");
        StepUntil(() => IsThere("SafeArea/Mirror"), "the mirror's button");
        Do("click SafeArea/Mirror", "click SkinRow/Skin4", "click MarkingRow/Marking3");
        Frames(30); // the close-up magnifies what is left of the camera's way
        Compare("mirror", 1280, 720);
        StopServer();
        StepUntil(() => IsThere("OfflineView"), "the notice");
        Frames(30);
        Compare("offline", 1280, 720);
    }
}
