namespace VQ.Manager;

/// <summary>Remembers the localised texts that were asked for.</summary>
public class VQ_i18nCacheManager : VQ_SingletonSceneObject<VQ_i18nCacheManager>
{
    public void Reset() { }
}
