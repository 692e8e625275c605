namespace SkillEditor;

// Writes the attacker's path to "Pos/NAME.xyz" in the data folder. The first record holds the number of frames and the
// whole duration; one record for each frame follows.
public partial class ActionPreview
{
    private readonly record struct FrameT(int Frame, float Time, float XDist, float YDist, float ZDist);

    private readonly List<FrameT> frames = [];

    /// <summary>The file that the running action is exported to, or null.</summary>
    private string? exportPath;

    /// <summary>The real time at which the action started, in milliseconds.</summary>
    private long lastTime;

    /// <summary>Exports the next action, and is cleared then.</summary>
    public bool IsExportXYZ { get; set; }

    /// <summary>True if an export was written since the last <see cref="Play"/>.</summary>
    public bool IsPlayOve { get; private set; }

    private void BeginExport()
    {
        if (!IsExportXYZ)
            return;
        string name = skillMag!.SkillInfo.m_Name;
        exportPath ??= FileAddress.Within(Util.DataPath + "Pos", name + ".xyz");
        if (exportPath is null)
            DebugLog.Error($"The action \"{name}\" is not exported, because its name leads out of the folder.");
        lastTime = TimeConverter.GetNowMilliseconds();
        frames.Clear();
    }

    private void ExportFrame()
    {
        if (IsExportXYZ && exportPath is not null)
            frames.Add(CurrentFrame());
    }

    private void EndExport()
    {
        if (exportPath is not { } path)
            return;
        exportPath = null;
        IsExportXYZ = false;
        using MemoryStream bytes = new();
        using BinaryWriter writer = new(bytes);
        foreach (FrameT frame in frames.Prepend(CurrentFrame()))
        {
            writer.Write(frame.Frame);
            writer.Write(frame.Time);
            writer.Write(frame.XDist);
            writer.Write(frame.YDist);
            writer.Write(frame.ZDist);
        }
        WholeFile.Write(path, bytes.ToArray());
        IsPlayOve = true;
    }

    private FrameT CurrentFrame()
    {
        Vector3 position = attackHero!.Node.Position;
        float seconds = (TimeConverter.GetNowMilliseconds() - lastTime) / 1000f;
        return new(frames.Count, seconds, position.X, position.Y, position.Z);
    }
}
