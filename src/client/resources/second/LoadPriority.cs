namespace VQ.Resource;

/// <summary>A request with a greater priority is served first.</summary>
public enum LoadPriority
{
    PostLoad = -1,
    Default = 0,
    High = 1,
    Most = 2,
}
