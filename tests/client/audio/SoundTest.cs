using Stage;
using StageAudio;
using VQ.Manager;

namespace Client.Tests;

/// <summary>A sound manager with banks of pure tones, each with a peak of 0.5.</summary>
public abstract class SoundTest : GameTest
{
    protected static readonly (string, string)[] Sources =
    [
        ("tone.sound.json", """{ "Length": 0.5, "Peak": 0.5, "Parts": [{ "Tone": [440, 440] }] }"""),
        ("Empty.scene.json", """{ "objects": [] }"""),
        (
            "River.scene.json",
            """
            { "objects": [
              { "name": "river", "VQ_StaticEventEmitter": { "Event": "event:/Test/Hum", "SoundType": "SFX", "OverrideMaxDistance": 30 } },
              { "name": "ford", "VQ_StaticEventEmitter": { "Event": "event:/Test/Hum", "EmitterType": "UI", "PlayEvent": "TriggerEnter", "CollisionTag": "Player" } } ] }
            """
        ),
        ("clip.sound.json", """{ "Length": 0.5, "Peak": 0.5, "Parts": [{ "Tone": [300, 300] }] }"""),
        // A whole number of cycles, so that the loop's seam cannot be heard.
        (
            "hum.sound.json",
            """{ "Length": 1, "Peak": 0.5, "Loop": true, "Parts": [{ "Notes": "A2", "Beat": 1, "Length": 2, "Attack": 1 }] }"""
        ),
        ("tune.sound.json", """{ "Length": 3.5, "Peak": 0.5, "Loop": true, "Parts": [{ "Tone": [220, 220] }] }"""),
        (
            "Effects.bank.json",
            """
            { "Events": {
              "Test/Beep": { "Sounds": ["tone"] },
              "Test/Varied": { "Sounds": ["tone", "hum"], "Pitch": [0.5, 2], "Volume": 0.1 },
              "Test/Ping": { "Sounds": ["tone"], "Distance": [1, 20] },
              "Test/Hum": { "Sounds": ["hum"], "Loop": true, "FadeOut": 0.4, "Distance": [100, 200], "Parameters": { "Level": 1, "Speed": 1 },
                "VolumeBy": { "Level": { "Keys": [[0, 0, 1, 1], [1, 1, 1, 1]] } },
                "PitchBy": { "Speed": { "Keys": [[1, 1, 1, 1], [2, 2, 1, 1]] } } },
              "Test/Chord": { "Layers": [{ "Sounds": ["tone"], "Volume": 0.5 }, { "Sounds": ["tone"], "Volume": 0.25 }] } } }
            """
        ),
        ("Music.bank.json", """{ "Events": { "Music/Tune": { "Sounds": ["tune"], "Loop": true, "FadeOut": 0.2 } } }"""),
        (
            "Scene.bank.json",
            """{ "Load": "Keep", "Events": { "Music/Swell": { "Sounds": ["hum"], "Loop": true, "FadeIn": 1 } } }"""
        ),
    ];

    protected SoundTest()
        : base(Sources)
    {
        Sounds.EventPrefix = "event:/";
        Sounds.OnInit();
    }

    protected static VQ_SoundManager Sounds => VQ_SoundManager.GetInstance();
    protected static AudioRuntime Runtime => AudioRuntime.Current;

    protected static SceneNode At(float x, float y, float z, string name = "place")
    {
        SceneNode node = new SceneObject(name).Node;
        node.Position = new(x, y, z);
        return node;
    }

    /// <summary>Lets one frame pass for changes to ramp, and then records. A frame is 20 ms.</summary>
    protected Recording Listen(int frames = 5)
    {
        Frames(1);
        return Recording.Of(Host, frames);
    }

    protected void AssertPeak(double expected) =>
        Assert.Equal(expected, Listen().Peak, expected == 0 ? 0 : 0.025 * expected);
}
