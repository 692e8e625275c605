using VQ.Manager;
using VQ.Words;

namespace VQ.AB;

public interface ILoader
{
    void Init();
    StageObject? LoadAsset(string name, int type);
    void FixRes();
}

/// <summary>
/// The loader used without archives. It initialises the managers that read tables, and loads no assets.
/// </summary>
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
