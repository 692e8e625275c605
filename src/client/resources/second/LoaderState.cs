namespace VQ.Resource;

/// <summary>Where a <see cref="VQ_BundleLoader"/> is in its manager: queued, running, or finished or dropped.</summary>
public enum LoaderState
{
    None = 0,
    Wait = 1,
    Loading = 2,
    Over = 3,
}
