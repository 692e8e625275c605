namespace VQ.Base;

/// <summary>Gives the scheduler its turn in every frame.</summary>
public sealed class VQ_SchedulerExecutorBehaviour : VQ_SingletonSceneObject<VQ_SchedulerExecutorBehaviour>
{
    protected override void EachFrame() => VQ_Scheduler.Run();
}
