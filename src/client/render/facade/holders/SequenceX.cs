using OrxPostProcess;

namespace PostProcessingX;

/// <summary>Hands a flip-book to <see cref="Sequence3"/>. It owns the sheet, which is a packaged resource.</summary>
[Serializable]
public sealed class SequenceX() : PostProcessXBase<Sequence3>(EImageEffectType.Sequence)
{
    private string? sheetName = "";
    private Texture2D? sheet;
    private Color color = Color.White;
    private float colorIntensity = 1f;
    private int columns = 1;
    private int rows = 1;
    private int[]? cells;
    private float[]? intervals;
    private bool loop;

    public override void OnDispose()
    {
        base.OnDispose();
        UnloadSheet();
    }

    /// <summary>
    /// Sheet name, colour, colour intensity, columns, rows, cell of each step, seconds of each step, loop.
    /// </summary>
    protected override void SetParams(EffectValues values)
    {
        LoadSheet(values.Get(0, sheetName));
        color = values.Get(1, Color.White);
        colorIntensity = values.Get(2, 1f);
        columns = values.Get(3, 1);
        rows = values.Get(4, 1);
        cells = values.Get<int[]?>(5, null);
        intervals = values.Get<float[]?>(6, null);
        loop = values.Get(7, false);
    }

    protected override void Write(Sequence3 settings)
    {
        settings.SequenceIndexArray.OverrideByCopy(cells);
        settings.SequenceIntervalArray.OverrideByCopy(intervals);
        settings.SequenceCol.Override(columns);
        settings.SequenceRow.Override(rows);
        settings.TargetTex.Override(sheet);
        settings.SequenceColorIntensity.Override(colorIntensity);
        settings.SequenceColor.Override(color);
        settings.Loop.Override(loop);
    }

    private void LoadSheet(string? name)
    {
        if (name == sheetName && sheet != null)
            return;
        UnloadSheet();
        sheetName = name;
        if (!string.IsNullOrEmpty(name))
            sheet = PackagedResources.Load<Texture2D>(name);
    }

    private void UnloadSheet()
    {
        if (sheet != null)
            PackagedResources.UnloadAsset(sheet);
        sheet = null;
    }
}
