using Stage;

namespace Client.Tests;

/// <summary>A host in which a test presses a probe's buttons and reads what it logs.</summary>
public abstract class ProbeTest(string? content = null) : HostTest(content)
{
    protected string[] Errors
    {
        get
        {
            lock (Log)
                return
                [
                    .. Log.Where(line => line.Kind is LogKind.Error or LogKind.Exception).Select(line => line.Text),
                ];
        }
    }

    /// <summary>Adds a component, and lets the test set its fields before its first hook runs.</summary>
    protected static T Add<T>(Action<T>? author = null)
        where T : Component
    {
        SceneObject owner = new(typeof(T).Name);
        owner.SetActive(false);
        T added = owner.AddComponent<T>();
        author?.Invoke(added);
        owner.SetActive(true);
        return added;
    }

    /// <summary>Clicks immediate-mode buttons by the beginnings of their captions.</summary>
    protected void Press(params string[] captions)
    {
        foreach (string caption in captions)
        {
            InputReplay input = InputReplay.Parse(["0 click " + caption]);
            for (int frame = 0; frame < 5; frame++)
            {
                input.Step();
                Host.Step();
            }
            Assert.True(input.IsDone, $"There is no button \"{caption}\".");
        }
    }

    /// <summary>Holds the keys for one frame, and releases them in the next.</summary>
    protected void Tap(params KeyCode[] keys)
    {
        foreach (bool isDown in (bool[])[true, false])
        {
            foreach (KeyCode key in keys)
                Host.Input.FeedKey(key, isDown);
            Host.Step();
        }
    }

    protected static void AssertNear(Vector3 expected, Vector3 actual) =>
        Assert.True(Vector3.Distance(expected, actual) < 0.01f, $"Expected {expected}, but found {actual}.");
}
