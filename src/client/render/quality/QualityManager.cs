/*
 * Keeps one shared level for its units: Register gives it to a newcomer, and Switch stores a new
 * one and passes it to the units that differ.
 */
namespace Zembrano;

/// <summary>Keeps all <see cref="QualityBase"/> units at one level.</summary>
public partial class QualityManager
{
    [PerHost]
    private static QualityManager? instance;

    private readonly List<QualityBase> mQualityUnits = [];
    private QualityBase.EQualityLevel mLevel = QualityBase.EQualityLevel.Low;

    public static QualityManager Instance => instance ??= new();

    public void Register(QualityBase? unit)
    {
        if (unit == null)
            return;
        // Comes before the duplicate check, so a unit registered twice still gets the current
        // level.
        unit.QualityLevel = mLevel;
        if (mQualityUnits.Contains(unit))
            DebugLog.Error("can't add QualityUnit");
        else
            mQualityUnits.Add(unit);
    }

    public void Remove(QualityBase unit) => mQualityUnits.Remove(unit);

    public void Switch(int level)
    {
        mLevel = (QualityBase.EQualityLevel)level;
        // Loops over a copy, so a level setter that registers or removes units cannot break the
        // loop.
        foreach (QualityBase unit in mQualityUnits.ToArray())
            if (unit != null && unit.QualityLevel != mLevel)
                unit.QualityLevel = mLevel;
    }
}
