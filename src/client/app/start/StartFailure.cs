using System.Collections;
using Stage.UI;
using Stage.UIEvents;
using VQ.AB;
using VQ.Manager;

namespace AppFrame;

/// <summary>
/// Covers the screen with the reason why the game cannot go on, and offers to repair the downloaded data. It needs no
/// content.
/// </summary>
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
        if (StageHost.Current.WantsToEnd)
            return; // an entry script called os.exit
        DebugLog.Error("The game cannot go on. " + reason);
        if (SceneObject.Find(ObjectName) != null)
            return;

        SceneObject screen = new(ObjectName, typeof(Canvas), typeof(GraphicRaycaster));
        StageObject.KeepAcrossScenes(screen);
        screen.GetComponent<Canvas>()!.SortingOrder = short.MaxValue;
        Fill<Image>(screen, new Rect(0f, 0f, 1f, 1f)).Color = new Color(0.08f, 0.09f, 0.12f, 1f);
        DownloadLanguageJsonDataItem texts = VQ_LocalLanguageManager.GetInstance().m_JsonData ?? new();
        if (DamageRecord.IsOpen)
            reason += "\nA downloaded file is damaged. The next start fetches it again.";
        string question = Or(texts.FixRes_BoxStr, "Delete all downloaded data and fetch it again?");
        Write(screen, new Rect(0.1f, 0.3f, 0.8f, 0.6f), $"The game cannot go on.\n\n{reason}\n\n{question}");
        Offer(screen, 0.2f, Or(texts.Tips_QuitGame_Str, "Quit"), null);
        Offer(screen, 0.55f, Or(texts.Tips_Confirm_Str, "OK"), VQ_ResourceManager_AB.FixRes);
        if (EventSystem.Current == null)
            StageObject.KeepAcrossScenes(new SceneObject(nameof(EventSystem), typeof(EventSystem)));
    }

    private static string Or(string text, string ifEmpty) => text.Length > 0 ? text : ifEmpty;

    /// <summary>Adds a button that ends the program after the action, even if that fails.</summary>
    private static void Offer(SceneObject screen, float left, string label, Action? first)
    {
        Image face = Fill<Image>(screen, new Rect(left, 0.1f, 0.25f, 0.12f));
        face.Owner.Name = first is null ? "Quit" : "Repair";
        face.Color = new Color(0.2f, 0.24f, 0.34f, 1f);
        face.Owner.AddComponent<Button>()
            .OnClick.AddListener(() =>
            {
                if (first is not null)
                    DebugLog.Guard(first);
                Application.Quit();
            });
        Write(face.Owner, new Rect(0f, 0f, 1f, 1f), label);
    }

    private static void Write(SceneObject parent, Rect part, string content)
    {
        Text text = Fill<Text>(parent, part);
        text.Font = Font.Default;
        text.ResizeTextForBestFit = true; // a long reason must not push the question out of sight
        text.ResizeTextMaxSize = Math.Max(16, Math.Min(Screen.Width, Screen.Height) / 24);
        text.Alignment = TextAnchor.MiddleCenter;
        text.RaycastTarget = false;
        text.TextValue = content;
    }

    /// <param name="part">In fractions of the parent, from the bottom left.</param>
    private static T Fill<T>(SceneObject parent, Rect part)
        where T : Graphic
    {
        T graphic = new SceneObject(typeof(T).Name, typeof(T)).GetComponent<T>()!;
        RectNode rect = (RectNode)graphic.Node;
        rect.SetParent(parent.Node, false);
        (rect.AnchorMin, rect.AnchorMax) = (part.Min, part.Max);
        (rect.OffsetMin, rect.OffsetMax) = (Vector2.Zero, Vector2.Zero);
        return graphic;
    }
}
