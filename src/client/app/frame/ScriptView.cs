using LuaRuntime;
using Stage.Events;
using Stage.UI;
using VQEngine.Engine.Event.System;

namespace AppFrame;

/// <summary>
/// Forwards button clicks to script functions, and messages to the function "OnMessage" of the script table that has
/// the same name as this object. The handlers are removed when the view is destroyed.
/// </summary>
public class ScriptView : View
{
    private readonly Dictionary<Button, (StageAction Listener, LuaFunction Function)> clicks = new(
        ReferenceEqualityComparer.Instance
    );

    public override void OnMessage(IMessage message) => Util.CallMethod(Name, "OnMessage", message);

    /// <summary>
    /// Sets the object's click handler, replacing any earlier one. The function receives the clicked object. Does
    /// nothing for an object without a button.
    /// </summary>
    public void AddClick(SceneObject? target, LuaFunction? function)
    {
        Button? button = ButtonOf(target);
        if (button == null || function is null)
            return;
        Remove(button);
        StageAction listener = () => function.Call(target);
        clicks[button] = (listener, function);
        button.OnClick.AddListener(listener);
    }

    public void RemoveClick(SceneObject? target)
    {
        Button? button = ButtonOf(target);
        if (button != null)
            Remove(button);
    }

    public void ClearClicks()
    {
        foreach (Button button in clicks.Keys.ToArray())
            Remove(button);
    }

    protected override void WhenDestroyed() => ClearClicks();

    private static Button? ButtonOf(SceneObject? target) => target == null ? null : target.GetComponent<Button>();

    private void Remove(Button button)
    {
        if (!clicks.Remove(button, out var click))
            return;
        button.OnClick.RemoveListener(click.Listener);
        click.Function.Dispose();
    }
}
