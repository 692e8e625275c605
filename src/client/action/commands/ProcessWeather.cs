/// <summary>Strikes lightning. For now it only takes up its time.</summary>
public sealed class ProcessWeather : ProcessBase
{
    public override void StoreProcess() => Pools.processWeatherPool.Recycle(this);
}
