using System.Collections;
using VQ.SDK;

namespace VQ.Words;

/// <summary>
/// Finds and masks forbidden words in what players write, and answers the requests of scripts to check a text: one a
/// frame, in order.
/// </summary>
public partial class BadWordManager : VQ_SingletonSceneObject<BadWordManager>
{
    [PerHost]
    private static BadWordSearcher searcher = new();

    private readonly Queue<InputAskArgs> argsQueue = new();
    private bool invoking;

    /// <summary>Loads the word list. Safe to call again.</summary>
    public void Init()
    {
        searcher.OnInit();
        SDKLogger.Info(this, "Init");
    }

    /// <summary>The answer comes to the script function GameSDK.InputResult.</summary>
    public void Post(InputAskArgs args)
    {
        argsQueue.Enqueue(args);
        if (!invoking)
            StartRoutine(Check());
    }

    private IEnumerator Check()
    {
        invoking = true;
        while (argsQueue.TryDequeue(out InputAskArgs? args))
        {
            ContainsAndReplace(ref args, out int result);
            yield return null;
            InputReplyArgs reply = new();
            reply.SetData(args, result);
            JD<InputReplyArgs> jd = new(reply);
            jd.LogInfo();
            SDKManagerCB.GetInstance().SDKInputResultCB(jd);
            if (argsQueue.Count == 0)
                yield return new WaitForEndOfFrame();
        }
        invoking = false;
    }

    /// <param name="result">1 if the text is clean, 0 if it was masked or is empty.</param>
    /// <returns>Whether the content was masked.</returns>
    public bool ContainsAndReplace(ref InputAskArgs args, out int result)
    {
        result = 0;
        if (string.IsNullOrEmpty(args.content))
            return false;
        if (ContainsAny(args.content))
        {
            args.content = Replace(args.content);
            return true;
        }
        result = 1;
        return false;
    }

    public bool ContainsAny(string? source) => !string.IsNullOrEmpty(source) && searcher.ContainsAny(source);

    public string Replace(string source) => searcher.Replace(source, '*');

    public string? FindFirst(string source) => searcher.FindFirst(source);

    public List<string> FindAll(string source) => searcher.FindAll(source);
}
