/// <summary>Moves the camera. For now it only takes up its time.</summary>
public sealed class ProcessCameraTranslate : ProcessBase
{
    public override void StoreProcess() => Pools.processCameraTranslatePool.Recycle(this);
}
