namespace VQ.Base;

/// <summary>Runs the scheduler every frame.</summary>
public sealed class VQ_SchedulerExecutorBehaviour : VQ_SingletonSceneObject<VQ_SchedulerExecutorBehaviour>
{
    protected override void EachFrame() => VQ_Scheduler.Run();
}
