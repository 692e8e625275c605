/*
 * Builds a small scene from text files held in memory, lets the environment act on it, and gives
 * derived tests the means to reach and check the result. The constructor starts the sound manager,
 * loads the scene, indexes its root objects by name and only then hands the eye to the driver and
 * to the area controllers. Tests change the weather through Driver or Sky, let frames pass, and
 * read back objects, shader globals or sound. AssertAllIsRestored compares the scene with the
 * values written in its text, so the two must be changed together.
 */
using Stage;
using Stage.Scenes;
using VQ.Manager;
using VQEngine.Logger;

namespace Client.Tests;

/// <summary>A scene with an environment, one of everything that it changes, and a sound for each weather.</summary>
public abstract class EnvironmentTest : GameTest
{
    /// <summary>
    /// These numbers are passed to the driver as they are and cast to ESystem.EWeatherType by
    /// tests, so they must keep to that enum's values.
    /// </summary>
    protected const int Clear = 0;
    protected const int Rain = 1;
    protected const int Snow = 2;
    protected const int Dust = 3;
    protected const int Heat = 4;

    /// <summary>
    /// In the scene text "#Name" points to another object and "#" to the object itself. Several
    /// tests depend on details here: Rainbow is hidden by rain, dust and night but not by snow;
    /// Flies vanish in rain, in snow and at night; dust and heat are given no sound. The Hut's box
    /// is centred at x = -50 and 10 wide, so it reaches from -55 to -45.
    /// </summary>
    private static readonly (string, string)[] Sources =
    [
        ("pack.json", """{ "scenes": ["Boot", "game", "Moor"] }"""),
        ("hiss.sound.json", """{ "Length": 1, "Peak": 0.5, "Loop": true, "Parts": [{ "Tone": [200, 200] }] }"""),
        (
            "Weather.bank.json",
            """
            { "Events": {
              "Weather/Rain": { "Sounds": ["hiss"], "Loop": true, "FadeOut": 0.1 }, "Weather/Wind": { "Sounds": ["hiss"], "Loop": true },
              "Weather/Thunder": { "Sounds": ["hiss"] } } }
            """
        ),
        (
            "Moor.scene.json",
            """
            { "objects": [
              { "name": "Eye", "SceneNode": { "LocalPosition": [0, 2, 0] } },
              { "name": "Sun", "SceneNode": { "LocalRotation": [40, 10, 0] }, "Light": { "Type": "Directional", "Intensity": 2 }, "LensFlare": {} },
              { "name": "Fill", "Light": { "Type": "Directional", "Intensity": 0.5 } },
              { "name": "Raindrops", "ParticleSystem": { "Main": { "MaxParticles": 100, "Size": [0.1, 1] } } },
              { "name": "Flakes", "ParticleSystem": { "Main": { "MaxParticles": 100, "Size": 1 } } },
              { "name": "Sand", "ParticleSystem": { "Main": { "MaxParticles": 100, "Size": [0.1, 1] } } },
              { "name": "Flies", "ParticleSystem": { "Main": { "Size": [0.3, 0.7] } } },
              { "name": "Leaves", "ParticleSystem": { "Main": { "SeparateSizes": true, "Size": 1, "SizeY": 2, "SizeZ": 3 } } },
              { "name": "Rainbow", "MeshRenderer": {} },
              { "name": "Brook", "MeshRenderer": {}, "ScrollingUVs": {}, "Animator": {}, "ParticleSystem": {} },
              { "name": "Cave", "SceneNode": { "LocalPosition": [50, 0, 0] },
                "ESystemAreaController": { "m_AreaSize": [10, 1, 10], "LocalBrightness": -0.5, "FogDayStart": 20, "FogDayEnd": 40 } },
              { "name": "Eaves", "active": false },
              { "name": "Hut", "WeatherInnerTrigger": {
                "m_Esystem": "#Sky", "m_Center": [-50, 0, 0], "m_Size": [10, 10, 10], "m_RainRoots": ["#Eaves"], "m_RainSoundVolume": 0.5, "m_SnowSoundVolume": 0.25 } },
              { "name": "Takeover", "PelorFogController": { "Enabled": false } },
              { "name": "Sky", "PelorFog": {}, "ESystemDriver": { "m_ESystem": "#" },
                "ESystem": {
                  "PelorFog": "#", "LightRoot": "#Sun", "ShadowLight": "#Sun", "FillLight": "#Fill", "LensFlare1": "#Sun", "NightMainColor": "blue",
                  "FogDayStart": 100, "FogDayEnd": 200, "FogNightStart": 0, "FogNightEnd": 100, "FogRainStart": 10, "FogRainEnd": 30,
                  "rainEff": ["#Raindrops"], "snowEff": ["#Flakes"], "dustEff": ["#Sand"],
                  "RainAudioName": "Rain", "SnowAudioName": "Wind", "FlashAuidoName": "Thunder",
                  "rainDisappearPS": ["#Flies"], "snowDisappearPS": ["#Flies", "#Leaves"], "dustDisappearPS": ["#Leaves"], "disappearPSInNight": ["#Flies"],
                  "rainHideRenders": ["#Rainbow"], "dustHideRenders": ["#Rainbow"], "nightHideRenders": ["#Rainbow"], "snowHideRenders": ["#Brook"],
                  "snowPausePS": ["#Brook"], "snowScrollingUVs": ["#Brook"], "snowPauseAniamtors": ["#Brook"] } } ] }
            """
        ),
    ];

    private readonly Dictionary<string, SceneObject> objects;

    protected EnvironmentTest()
        : base(Sources)
    {
        VQ_SoundManager.Instance.EventPrefix = "event:/";
        VQ_SoundManager.Instance.OnInit();
        SceneManager.LoadScene("Moor");
        Frames(1);
        // The index is made once, after a frame has passed since the load. Two root objects of one
        // name would make ToDictionary throw, and objects that a test creates later are not found
        // through it.
        objects = SceneManager.ActiveScene.GetRootObjects().ToDictionary(one => one.Name);
        Driver.InitDriver(Eye);
        ESystemAreaController.SetTarget(Eye);
        Frames(1);
    }

    protected static ESystemDriver Driver => ESystemDriver.Instance!;
    protected static ESystem Sky => Driver.m_ESystem!;
    protected SceneNode Eye => objects["Eye"].Node;
    protected Light Sun => Get<Light>("Sun");

    /// <summary>
    /// An unknown name throws here, but a missing component comes back as null and fails only where
    /// the caller uses it.
    /// </summary>
    protected T Get<T>(string name)
        where T : Component => objects[name].GetComponent<T>()!;

    protected bool IsActive(string name) => objects[name].ActiveSelf;

    protected ParticleMain Particles(string name) => Get<ParticleSystem>(name).Main;

    /// <summary>
    /// A frame is 0.02 s, so 0.3 s makes 15 frames. Rounding keeps a quotient just below a whole
    /// number from losing a frame.
    /// </summary>
    protected void Seconds(float seconds) => Frames((int)MathF.Round(seconds / 0.02f));

    protected static bool Plays(string sound) => VQ_SoundManager.Instance.CheckEventIsPlaying(sound);

    /// <summary>
    /// Lets two frames pass before it measures, so a position or volume set just before has taken
    /// effect. Each call therefore also moves the game on.
    /// </summary>
    protected double Loudness()
    {
        Frames(2);
        return Recording.Of(Host, 2).Peak;
    }

    /// <summary>
    /// Components left out are expected to be 0 and are checked too. A NaN in the value makes the
    /// distance NaN, which is not below the limit, so it fails as well.
    /// </summary>
    protected static void AssertGlobal(string name, float x, float y = 0, float z = 0, float w = 0)
    {
        Vector4 value = Shader.GetGlobalVector(name);
        float error = System.Numerics.Vector4.Distance(new(value.X, value.Y, value.Z, value.W), new(x, y, z, w));
        Assert.True(error < 1e-3f, $"{name} is {value}, not ({x}, {y}, {z}, {w})");
    }

    protected static void AssertFloat(string name, float expected) =>
        Assert.Equal(expected, Shader.GetGlobalFloat(name), 1e-3f);

    /// <summary>Checks that no weather has left anything behind. It must be day.</summary>
    protected void AssertAllIsRestored()
    {
        Assert.Equal(ESystem.EWeatherType.Normal, Sky.EWType);
        Assert.False(Shader.IsKeywordEnabled("WEATHER_SKY_ON"));
        AssertFloat("_GlobalWet", 0);
        AssertGlobal("_GlobalSnowRange", 0);
        Assert.DoesNotContain(["Raindrops", "Flakes", "Sand", "Eaves"], IsActive);
        // Night hides the Rainbow and shrinks the Flies just as rain does, which is why these
        // checks hold only by day.
        Assert.True(Get<Renderer>("Rainbow").Enabled);
        Assert.True(
            Get<MeshRenderer>("Brook").Enabled && Get<ScrollingUVs>("Brook").Enabled && Get<Animator>("Brook").Enabled
        );
        Assert.Equal(1f, Particles("Brook").SimulationSpeed);
        // Both ends of the range must return: a weather scales the size, and 0.3 to 0.7 is what
        // the scene text gives.
        Assert.Equal((0.3f, 0.7f), (Particles("Flies").Size.Min, Particles("Flies").Size.Max));
        ParticleMain leaves = Particles("Leaves");
        // Leaves have a separate size for each axis, so the three different numbers show up an
        // axis that was skipped or mixed up with another.
        Assert.Equal((1f, 2f, 3f), (leaves.Size.Max, leaves.SizeY.Max, leaves.SizeZ.Max));
        Assert.All(["Raindrops", "Flakes", "Sand"], rig => Assert.Equal(1f, Particles(rig).Size.Max));
        Seconds(3.5f); // the last thunder dies away
        Assert.Equal(0, Loudness());
        Assert.DoesNotContain(["Rain", "Wind"], Plays); // not at volume 0 either
        // Errors that RoutineErrors lists are let through; another error or exception logged since
        // the start of the test fails it.
        Assert.DoesNotContain(
            Log,
            line => line.Kind is LogKind.Error or LogKind.Exception && !RoutineErrors.Include(line.Text)
        );
    }
}
