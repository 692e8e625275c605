using VQ.Manager;
using VQ.Words;

namespace VQ.AB;

public interface ILoader
{
    void Init();
    StageObject? LoadAsset(string name, int type);
    void FixRes();
}

/// <summary>Stands in where there are no archives: it wakes the managers that read tables, and has no assets.</summary>
public class VQ_EdtiorLoader : ILoader
{
    public void Init()
    {
        VQ_SoundManager.GetInstance().OnInit();
        VQ_TimeLineManager.GetInstance().OnInit();
        BadWordManager.GetInstance().Init();
    }

    public StageObject? LoadAsset(string name, int type) => null;

    public void FixRes() { }
}
