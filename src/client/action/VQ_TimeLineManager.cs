namespace VQ.Manager;

/// <summary>Hands the events of a running cut-scene to the scripts.</summary>
public class VQ_TimeLineManager : VQ_SingletonSceneObject<VQ_TimeLineManager>
{
    public void OnInit() { }
}
