/// <summary>A loose clip that a playable animator plays under a state's name.</summary>
[Serializable]
public sealed class PlayableClipData
{
    /// <summary>The name that callers use. It hides a state of the same name.</summary>
    public string shortName = "";

    /// <summary>The asset name of the clip.</summary>
    public string fullName = "";

    /// <summary>The seconds that fades into and out of the clip take.</summary>
    public float crossTime = 0.1f;

    /// <summary>Indexes clips by the hash of their short name. Of two with the same name, the first wins.</summary>
    internal static Dictionary<int, PlayableClipData> ByHash(List<PlayableClipData?> clips)
    {
        Dictionary<int, PlayableClipData> table = [];
        foreach (PlayableClipData clip in clips.OfType<PlayableClipData>())
        {
            int key = Animator.StringToHash(clip.shortName);
            if (!table.TryAdd(key, clip))
                DebugLog.Error($"AddSameKey{clip.shortName} {table[key].fullName}   {clip.fullName}  {key}");
        }
        return table;
    }
}
