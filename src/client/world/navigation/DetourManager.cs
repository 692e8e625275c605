using System.Runtime.InteropServices;
using Stage.Navigation;

namespace Detour;

/// <summary>
/// The client's side of the path library. It converts points to and from the library's order (z, y, x), chooses the
/// filter flag, and frees the buffers that the library returns. It is for the main thread only.
/// </summary>
public sealed partial class DetourManager
{
    // The half-extents of the box in which the mesh is searched around a point.
    public const float PICK_EX_X = 0.5f;
    public const float PICK_EX_Y = 500f;
    public const float PICK_EX_Z = 0.5f;

    /// <summary>The filter that accepts every floor.</summary>
    public const int DEFAULT_FLAG = 0xFFFFFF;

    /// <summary>Two points that are no farther apart than this, in world units, count as the same.</summary>
    internal const float NoMove = 0.01f;

    [PerHost]
    private static DetourManager? instance;

    [PerHost]
    private static int sRecastFlag = DEFAULT_FLAG;

    private readonly float[] buffer = new float[3];
    private readonly float[] buffer2 = new float[3];

    private DetourManager() => PathFinding.SetPolyPickExtern(PICK_EX_X, PICK_EX_Y, PICK_EX_Z);

    public static DetourManager Inst => instance ??= new();

    /// <summary>Queries enter only floors that share a bit with this flag. It keeps its value across maps.</summary>
    public static int RecastFlag => sRecastFlag;

    public static void SetRecastFlag(int flag) => sRecastFlag = flag;

    internal static int GetFilterFlag(bool ignoreFlag) => ignoreFlag ? DEFAULT_FLAG : sRecastFlag;

    public void Load(byte[] bytes) => PathFinding.LoadNavData(bytes);

    /// <summary>Does nothing: a mesh stays current until the next one is loaded.</summary>
    public void UnLoad() { }

    /// <summary>
    /// Always returns <see cref="DetourState.DT_SUCCESS"/>; an empty list means that there is no path.
    /// </summary>
    public int FindStraightPath(in Vector3 start, in Vector3 end, out List<Vector3> nodeList, bool ignoreFlag)
    {
        PathFinding.FindNavPath(
            Vector3StageToDetour(buffer, start),
            Vector3StageToDetour(buffer2, end),
            GetFilterFlag(ignoreFlag),
            out IntPtr corners,
            out int length
        );
        nodeList = new(length / 3);
        for (int i = 0; i < length / 3; i++)
            nodeList.Add(ReadPoint(corners, i));
        PathFinding.ClearIntPtr(corners);
        return DetourState.DT_SUCCESS;
    }

    /// <summary>Casts along the mesh. Returns false only if it could not cast, as from a start off the mesh.</summary>
    /// <param name="hitPoint">Where the cast stopped, at the height of the ground.</param>
    /// <param name="edgeDir">The direction along the wall that stopped it, or zero.</param>
    public bool DetourRaycast(
        in Vector3 start,
        in Vector3 end,
        out Vector3 hitPoint,
        out Vector3 edgeDir,
        bool ignoreFlag
    )
    {
        bool wasCast = PathFinding.Raycast(
            Vector3StageToDetour(buffer, start),
            Vector3StageToDetour(buffer2, end),
            GetFilterFlag(ignoreFlag),
            out IntPtr stop,
            out IntPtr wallNormal
        );
        Vector3 normal = TakePoint(wallNormal);
        edgeDir = new Vector3(normal.Z, 0f, -normal.X).Normalized;
        hitPoint = TransformUtil.OnGround(TakePoint(stop));
        return wasCast;
    }

    /// <summary>Returns where a straight move stops: at the target, or at the first wall before it.</summary>
    public Vector3 CheckRaycastPoint(in Vector3 source, in Vector3 target, bool ignoreFlag)
    {
        Vector3 move = (target - source) with { Y = 0f };
        if (move.Length <= NoMove)
            return TransformUtil.OnGround(source);
        Vector3 far = source + move.Normalized * TransformUtil.RECAST_MAX_RAY;
        if (!DetourRaycast(source, far, out Vector3 hit, out _, ignoreFlag))
            return source;
        Vector3 free = (hit - source) with { Y = 0f };
        return free.SqrLength > move.SqrLength ? TransformUtil.OnGround(target) : hit;
    }

    /// <summary>The height of the mesh at a point, whatever the filter flag is.</summary>
    public float GetHeight(in Vector3 point) =>
        PathFinding.GetPolyHeight(Vector3StageToDetour(buffer, point), DEFAULT_FLAG);

    private static float[] Vector3StageToDetour(float[] into, Vector3 point)
    {
        (into[0], into[1], into[2]) = (point.Z, point.Y, point.X);
        return into;
    }

    private static Vector3 Vector3DetourToStage(float[] point) => new(point[2], point[1], point[0]);

    private Vector3 ReadPoint(IntPtr points, int index)
    {
        if (points == IntPtr.Zero)
            return Vector3.Zero;
        Marshal.Copy(points + index * 3 * sizeof(float), buffer, 0, 3);
        return Vector3DetourToStage(buffer);
    }

    /// <summary>Reads a buffer of one point and frees it.</summary>
    private Vector3 TakePoint(IntPtr pointer)
    {
        Vector3 point = ReadPoint(pointer, 0);
        PathFinding.ClearIntPtr(pointer);
        return point;
    }
}
