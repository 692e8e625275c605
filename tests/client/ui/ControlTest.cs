using Stage;
using Stage.Content;

namespace Client.Tests;

/// <summary>
/// A test canvas that creates controls as templates do: their fields are set before they are activated.
/// </summary>
public abstract class ControlTest : UiTest
{
    protected T Control<T>(float x, float y, float width, float height, params (string Field, object? Value)[] authored)
        where T : Component => Control<T>(Canvas.Owner, x, y, width, height, authored);

    protected T Control<T>(
        SceneObject parent,
        float x,
        float y,
        float width,
        float height,
        params (string Field, object? Value)[] authored
    )
        where T : Component
    {
        SceneObject o = Box(typeof(T).Name, parent, x, y, width, height);
        return On<T>(o, authored);
    }

    protected static T On<T>(SceneObject o, params (string Field, object? Value)[] authored)
        where T : Component
    {
        bool active = o.ActiveSelf;
        o.SetActive(false);
        T control = o.AddComponent<T>();
        foreach (var (field, value) in authored)
            AuthoredType.Of(typeof(T)).Find(field)!.Set(control, value);
        o.SetActive(active);
        return control;
    }

    /// <summary>Steps the frames for this duration.</summary>
    protected void Wait(float seconds) => Frames((int)MathF.Round(seconds / 0.02f));
}
