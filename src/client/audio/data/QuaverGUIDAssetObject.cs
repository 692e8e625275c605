/// <summary>Maps event identifiers to event paths. The client itself does not load this table.</summary>
public class QuaverGUIDAssetObject : AssetObject
{
    public struct QuaverEvent(string guid, string eventPath)
    {
        public string GUID = guid;
        public string EventPath = eventPath;
    }

    public Dictionary<string, string> Guid2SoundPathDic = [];
    public List<QuaverEvent> Guid2Events = [];

    /// <summary>If an identifier is listed twice, the first entry is used.</summary>
    public override void OnLoad()
    {
        Clear(Guid2SoundPathDic);
        foreach (QuaverEvent entry in Guid2Events)
            Guid2SoundPathDic.TryAdd(entry.GUID ?? "", entry.EventPath);
    }

    public override void OnRelease()
    {
        Clear(Guid2SoundPathDic);
        Clear(Guid2Events);
    }

    public override void OnSave()
    {
        Clear(Guid2Events);
        Guid2Events.AddRange(Guid2SoundPathDic.Select(entry => new QuaverEvent(entry.Key, entry.Value)));
    }
}
