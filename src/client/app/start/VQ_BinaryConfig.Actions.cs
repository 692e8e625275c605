public partial class VQ_BinaryConfig
{
    /// <summary>The archive of action records has been read.</summary>
    public bool IsLoadActionConfigFinish { get; set; }

    /// <summary>Starts reading the action records; nobody waits for them.</summary>
    public void LoadActionData()
    {
        DebugLog.Info("准备加载技能文件");
        LoadBytes("ActionData", "ActionData.zip", _ => IsLoadActionConfigFinish = true, DebugLog.Error);
    }
}
