using System.Runtime.InteropServices;

namespace Stage.Navigation;

/// <summary>
/// The path library: queries on one mesh that is loaded from bytes, independent of the scene. Points are three floats
/// in the order z, y, x. Every pointer that it returns is valid, also after a failure, until <see cref="ClearIntPtr"/>.
/// </summary>
public static unsafe partial class PathFinding
{
    [PerHost]
    private static NavQuery? query;

    [PerHost]
    private static Vector3 pickExtents = NavMesh.SnapExtents;

    [PerHost]
    private static readonly List<NavCorner> Corners = [];

    /// <summary>
    /// Makes a baked mesh the current one. A bad file is logged and leaves the previous mesh current.
    /// </summary>
    public static bool LoadNavData(byte[]? bytes)
    {
        try
        {
            query = new(NavMeshData.Load("", bytes ?? []).Graph);
            return true;
        }
        catch (InvalidDataException error)
        {
            DebugLog.Error($"PathFinding cannot load its data. {error.Message}");
            return false;
        }
    }

    /// <summary>Sets the half-extents of the box in which the mesh is searched around a point.</summary>
    public static void SetPolyPickExtern(float x, float y, float z) => pickExtents = new(z, y, x);

    /// <summary>
    /// Finds the corners from start to end, both included. There are none if the end cannot be reached.
    /// </summary>
    /// <param name="len">The number of floats, three for each corner.</param>
    public static bool FindNavPath(float[]? start, float[]? end, int jflag, out IntPtr outarr, out int len)
    {
        bool found =
            Pick(start, jflag) is { } from
            && Pick(end, jflag) is { } to
            && query!.FindPath(from, to, new() { Flags = jflag }, Corners);
        int count = found ? Corners.Count : 0;
        outarr = Allocate(count);
        len = 3 * count;
        for (int i = 0; i < count; i++)
            ((Vector3*)outarr)[i] = Swap(Corners[i].Position);
        return found;
    }

    /// <summary>
    /// Casts along the surface. Returns false only if it could not cast, as from a start off the mesh.
    /// </summary>
    /// <param name="outarr">The point where the cast stopped.</param>
    /// <param name="normalDir">The normal of the wall that it met, or zero.</param>
    public static bool Raycast(float[]? start, float[]? end, int jflag, out IntPtr outarr, out IntPtr normalDir)
    {
        outarr = Allocate(1);
        normalDir = Allocate(1);
        if (Pick(start, jflag) is not { } from || ToWorld(end) is not { } to)
            return false;
        NavRayEnd stop = query!.Raycast(from, to, new() { Flags = jflag });
        *(Vector3*)outarr = Swap(stop.Location.Position);
        *(Vector3*)normalDir = Swap(stop.Normal.Raised());
        return true;
    }

    /// <summary>The height of the mesh at a point, or 0 if the mesh is not near.</summary>
    public static float GetPolyHeight(float[]? point, int flag) => Pick(point, flag)?.Position.Y ?? 0f;

    /// <summary>True if the mesh has a floor with one of the flags near the point.</summary>
    public static bool IsWalkable(float[]? start, int flag) => Pick(start, flag) is not null;

    /// <summary>True if the mesh has no floor near the three floats at the pointer.</summary>
    public static bool IsPosInBlock(IntPtr jpos) =>
        jpos == IntPtr.Zero || !IsWalkable(new ReadOnlySpan<float>((float*)jpos, 3).ToArray(), -1);

    /// <summary>
    /// Finds the triangle nearest to the start, or -1, and the nearest point on it. The end is not used.
    /// </summary>
    public static bool FindNearestPoly(float[]? start, float[]? end, int flag, out int nearRef, out IntPtr pt)
    {
        NavLocation? nearest = Pick(start, flag);
        nearRef = nearest?.Triangle ?? -1;
        pt = Allocate(1);
        *(Vector3*)pt = Swap(nearest?.Position ?? Vector3.Zero);
        return nearest is not null;
    }

    /// <summary>Frees a buffer that a query returned. A null pointer is ignored.</summary>
    public static void ClearIntPtr(IntPtr pBuffer) => NativeMemory.Free((void*)pBuffer);

    private static IntPtr Allocate(int points) =>
        (IntPtr)NativeMemory.AllocZeroed((nuint)points, (nuint)sizeof(Vector3));

    private static NavLocation? Pick(float[]? point, int flags) =>
        ToWorld(point) is { } world ? query?.FindNearest(world, pickExtents, new() { Flags = flags }) : null;

    private static Vector3? ToWorld(float[]? point) =>
        point is [var z, var y, var x, ..] && NavMesh.IsInRange(new(x, y, z)) ? new(x, y, z) : null;

    private static Vector3 Swap(Vector3 point) => new(point.Z, point.Y, point.X);
}
