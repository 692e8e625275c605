namespace VQ.Manager;

// What the update remembers from one start to the next.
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
    /// The data was repaired, or the player has got so far that the parts for later rounds are needed at once.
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
