namespace Detour;

/// <summary>The status codes of a path query.</summary>
public static class DetourState
{
    public const int DT_SUCCESS = 0;
    public const int DT_ERR_NO_NEAR_START = -1;
    public const int DT_ERR_NO_NEAR_END = -2;
    public const int DT_ERR_NO_PATH = -3;
    public const int DT_ERR_NO_MESH = -4;
}
