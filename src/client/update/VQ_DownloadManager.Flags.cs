namespace VQ.Manager;

// The update's flags that persist between starts.
public partial class VQ_DownloadManager : VQ_SingletonSceneObject<VQ_DownloadManager>
{
    private int m_MovePlayDownGradeMin = 9;

    /// <summary>True until a round has brought the data up to date.</summary>
    public bool GetIsNewPackage()
    {
        bool isNewPackage = StoredSettings.GetInt("NotNewPackage") == 0;
        DebugLog.Info($"isNewPackage = {isNewPackage}\n");
        return isNewPackage;
    }

    public void SetIsNewPackage(bool flag)
    {
        StoredSettings.SetInt("NotNewPackage", flag ? 0 : 1);
        DebugLog.Info($"isNewPackage = {flag}\n");
    }

    /// <summary>
    /// Returns true if the data was repaired, or the player has progressed so far that later rounds' files are needed
    /// at once.
    /// </summary>
    public bool GetIsFixRes()
    {
        bool isFixRes = StoredSettings.GetInt("IsFixRes") == 1;
        int grade = StoredSettings.GetInt("CharacterMoveDownGrade");
        DebugLog.Info($"IsFixRes = {isFixRes}\n");
        DebugLog.Info($"CharacterMoveDownGrade = {grade}\n");
        return isFixRes || grade >= m_MovePlayDownGradeMin;
    }

    public void SetIsFixRes(bool flag)
    {
        StoredSettings.SetInt("IsFixRes", flag ? 1 : 0);
        DebugLog.Info($"isFixRes = {flag}\n");
    }
}
