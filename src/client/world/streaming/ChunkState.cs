namespace VQScene.Divider;

public enum ChunkState
{
    None,
    Loaded,
    Loading,
    Releasing,
}

public enum ReleaseNoUsedType
{
    None,
    Releasing,
    Done,
}
