using System.Collections;
using Stage.UI;

namespace AppFrame;

/// <summary>Covers the screen with the reason why the game cannot start. It needs no content.</summary>
public static class StartFailure
{
    private const string ObjectName = "StartFailure";

    /// <summary>
    /// Runs a step of the start sequence. If it throws, the failure is shown, since no later step would run.
    /// </summary>
    public static void Guard(Action step)
    {
        try
        {
            step();
        }
        catch (Exception error)
        {
            DebugLog.Exception(error);
            Show(error.Message);
        }
    }

    /// <summary>Guards a coroutine in the same way, including the nested coroutines that it waits for.</summary>
    public static IEnumerator Guard(IEnumerator step)
    {
        Stack<IEnumerator> open = new([step]);
        while (open.TryPeek(out IEnumerator? current))
        {
            bool? goesOn = null; // stays null if the step throws
            Guard(() => goesOn = current.MoveNext());
            if (goesOn is null)
                yield break;
            if (goesOn is false)
                open.Pop();
            else if (current.Current is IEnumerator inner)
                open.Push(inner);
            else
                yield return current.Current;
        }
    }

    public static void Show(string reason)
    {
        DebugLog.Error("The game cannot start. " + reason);
        if (SceneObject.Find(ObjectName) != null)
            return;

        SceneObject screen = new(ObjectName, typeof(Canvas), typeof(GraphicRaycaster));
        StageObject.KeepAcrossScenes(screen);
        screen.GetComponent<Canvas>()!.SortingOrder = short.MaxValue;
        Fill<Image>(screen, 0f).Color = new Color(0.08f, 0.09f, 0.12f, 1f);
        Text text = Fill<Text>(screen, 0.1f);
        text.Font = Font.Default;
        text.FontSize = Math.Max(16, Screen.Height / 24);
        text.Alignment = TextAnchor.MiddleCenter;
        text.TextValue = "The game cannot start.\n\n" + reason;
    }

    /// <param name="margin">In fractions of the screen.</param>
    private static T Fill<T>(SceneObject screen, float margin)
        where T : Graphic
    {
        T graphic = new SceneObject(typeof(T).Name, typeof(T)).GetComponent<T>()!;
        RectNode rect = (RectNode)graphic.Node;
        rect.SetParent(screen.Node, false);
        (rect.AnchorMin, rect.AnchorMax) = (new(margin, margin), new(1f - margin, 1f - margin));
        (rect.OffsetMin, rect.OffsetMax) = (Vector2.Zero, Vector2.Zero);
        return graphic;
    }
}
