using LuaRuntime;
using Stage.Events;
using Stage.UI;
using VQEngine.Engine.Event.System;

namespace AppFrame;

/// <summary>
/// Hands the clicks on buttons to script functions, and its messages to the function "OnMessage" of the script table
/// that is named like its object. The handlers end with the view.
/// </summary>
public class ScriptView : View
{
    private readonly Dictionary<Button, (StageAction Listener, LuaFunction Function)> clicks = new(
        ReferenceEqualityComparer.Instance
    );

    public override void OnMessage(IMessage message) => Util.CallMethod(Name, "OnMessage", message);

    /// <summary>
    /// The function gets the clicked object, and replaces the one that the object had. An object without a button is
    /// left alone.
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
