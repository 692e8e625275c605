using VQ.Manager;

/// <summary>The clips that <see cref="AnimatorOverrideManager"/>s have loaded, shared by all characters.</summary>
public sealed partial class AnimatorOverrideCacheManager
{
    [PerHost]
    private static AnimatorOverrideCacheManager? instance;

    private readonly Dictionary<string, AnimationClip> m_ClipCacheDic = [];

    public static AnimatorOverrideCacheManager Instance => instance ??= new();

    /// <summary>Returns null if there is no such clip. A miss is not cached.</summary>
    public AnimationClip? GetAnimationClip(string? clipName)
    {
        if (string.IsNullOrEmpty(clipName))
            return null;
        if (m_ClipCacheDic.TryGetValue(clipName, out AnimationClip? clip))
            return clip;
        clip = VQ_ResourceManager.LoadAsset<AnimationClip>(clipName);
        if (clip != null)
            m_ClipCacheDic[clipName] = clip;
        return clip;
    }

    /// <summary>Destroys the cached clips, without telling the resource manager.</summary>
    public void Release()
    {
        foreach (AnimationClip clip in m_ClipCacheDic.Values)
            StageObject.Destroy(clip);
        m_ClipCacheDic.Clear();
    }
}
