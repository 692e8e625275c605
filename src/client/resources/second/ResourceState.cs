namespace VQ.Resource;

/// <summary>The states of a resource, for callers that track their own requests. The loaders do not use it.</summary>
public enum ResourceState
{
    Failed = 0,
    NotCreate = 1,
    Create = 2,
    Wait = 3,
    OK = 4,
}
