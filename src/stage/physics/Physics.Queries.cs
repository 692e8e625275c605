/*
 * Answers what a ray, or a sphere, capsule or box at rest or in motion, meets among the enabled
 * colliders. The casts build a Cast and the others a bare ConvexShape; either goes to World.Scene
 * together with the QueryFilter from Filter, and the scene does the searching. Searches for
 * several results come back as spans, which become a new array, are copied by Fill into an array
 * of the caller's, or are only tested for being empty. Nothing is kept here between calls: the
 * world, and the trigger setting where it applies, are looked up afresh by each query.
 */
using Stage.Collisions;

namespace Stage;

// Overloads without a hit come first: a script's placeholder for an out parameter fits any argument.
public static partial class Physics
{
    /// <summary>
    /// The distance stands before the mask, and C# turns an int into a float silently. Raycast(ray,
    /// 1 &lt;&lt; 8) therefore looks 256 units far through the default layers, instead of searching
    /// layer 8 only. Pass the mask by name if no distance is given.
    /// </summary>
    public static bool Raycast(
        Ray ray,
        float maxDistance = float.PositiveInfinity,
        int layerMask = DefaultRaycastLayers,
        TriggerQuery triggers = TriggerQuery.Default
    ) => World.Scene.Cast(Cast.Of(ray, maxDistance), Filter(layerMask, triggers), out _);

    /// <summary>
    /// The hit stands before the distance because an out parameter can have no default, and so must
    /// precede the optional ones. The scene fills it in; if the result is false, its Collider is
    /// null.
    /// </summary>
    public static bool Raycast(
        Ray ray,
        out RaycastHit hit,
        float maxDistance = float.PositiveInfinity,
        int layerMask = DefaultRaycastLayers,
        TriggerQuery triggers = TriggerQuery.Default
    ) => World.Scene.Cast(Cast.Of(ray, maxDistance), Filter(layerMask, triggers), out hit);

    /// <summary>The first hit on each collider, nearest first.</summary>
    public static RaycastHit[] RaycastAll(
        Ray ray,
        float maxDistance = float.PositiveInfinity,
        int layerMask = DefaultRaycastLayers,
        TriggerQuery triggers = TriggerQuery.Default
    ) => [.. World.Scene.CastAll(Cast.Of(ray, maxDistance), Filter(layerMask, triggers))];

    /// <summary>Writes as many of the nearest hits as fit into an array, and returns their number.</summary>
    public static int RaycastNonAlloc(
        Ray ray,
        RaycastHit[] results,
        float maxDistance = float.PositiveInfinity,
        int layerMask = DefaultRaycastLayers,
        TriggerQuery triggers = TriggerQuery.Default
    ) => Fill(results, World.Scene.CastAll(Cast.Of(ray, maxDistance), Filter(layerMask, triggers)));

    /// <summary>
    /// Wraps the two vectors in a Ray and then takes the same path as the overload for a Ray, so a
    /// change to one belongs in the other too. The reach comes from maxDistance, not from the
    /// direction's length.
    /// </summary>
    public static bool Raycast(
        Vector3 origin,
        Vector3 direction,
        float maxDistance = float.PositiveInfinity,
        int layerMask = DefaultRaycastLayers,
        TriggerQuery triggers = TriggerQuery.Default
    ) => World.Scene.Cast(Cast.Of(new Ray(origin, direction), maxDistance), Filter(layerMask, triggers), out _);

    /// <summary>
    /// Differs from the overload above only in handing on the hit that the scene found, so both
    /// give the same yes or no for the same arguments.
    /// </summary>
    public static bool Raycast(
        Vector3 origin,
        Vector3 direction,
        out RaycastHit hit,
        float maxDistance = float.PositiveInfinity,
        int layerMask = DefaultRaycastLayers,
        TriggerQuery triggers = TriggerQuery.Default
    ) => World.Scene.Cast(Cast.Of(new Ray(origin, direction), maxDistance), Filter(layerMask, triggers), out hit);

    /// <summary>
    /// The scene's span is spread into an array that belongs to the caller. If nothing is hit, the
    /// array is empty, not null.
    /// </summary>
    public static RaycastHit[] RaycastAll(
        Vector3 origin,
        Vector3 direction,
        float maxDistance = float.PositiveInfinity,
        int layerMask = DefaultRaycastLayers,
        TriggerQuery triggers = TriggerQuery.Default
    ) => [.. World.Scene.CastAll(Cast.Of(new Ray(origin, direction), maxDistance), Filter(layerMask, triggers))];

    /// <summary>
    /// The span arrives sorted by distance, so if the array is too short, Fill drops the farthest
    /// hits.
    /// </summary>
    public static int RaycastNonAlloc(
        Vector3 origin,
        Vector3 direction,
        RaycastHit[] results,
        float maxDistance = float.PositiveInfinity,
        int layerMask = DefaultRaycastLayers,
        TriggerQuery triggers = TriggerQuery.Default
    ) =>
        Fill(
            results,
            World.Scene.CastAll(Cast.Of(new Ray(origin, direction), maxDistance), Filter(layerMask, triggers))
        );

    /// <summary>
    /// Has no distance parameter, so here the mask may directly follow the points, unlike in
    /// Raycast.
    /// </summary>
    public static bool Linecast(
        Vector3 start,
        Vector3 end,
        int layerMask = DefaultRaycastLayers,
        TriggerQuery triggers = TriggerQuery.Default
    ) => Linecast(start, end, out _, layerMask, triggers);

    /// <summary>
    /// Casts from the start towards the end and limits the reach to the length between them. From
    /// (0, 0, 0) to (3, 0, 4) the direction is (3, 0, 4) and the limit 5, so a collider beyond the
    /// end is not found. If both points are the same there is no direction, and the result is
    /// false.
    /// </summary>
    public static bool Linecast(
        Vector3 start,
        Vector3 end,
        out RaycastHit hit,
        int layerMask = DefaultRaycastLayers,
        TriggerQuery triggers = TriggerQuery.Default
    ) => Raycast(start, end - start, out hit, Vector3.Distance(start, end), layerMask, triggers);

    /// <summary>
    /// A collider that the sphere already overlaps at its start is passed through and does not
    /// count. To learn about that one too, ask CheckSphere at the same centre as well.
    /// </summary>
    public static bool SphereCast(
        Vector3 center,
        float radius,
        Vector3 direction,
        float maxDistance = float.PositiveInfinity,
        int layerMask = DefaultRaycastLayers,
        TriggerQuery triggers = TriggerQuery.Default
    ) =>
        World.Scene.Cast(
            Cast.Of(ConvexShape.Sphere(center, radius), direction, maxDistance),
            Filter(layerMask, triggers),
            out _
        );

    /// <summary>
    /// The hit's Distance is the way that the sphere travelled, not the way from its centre to the
    /// point of contact. A sphere of radius 1 whose centre starts 10 units in front of a wall and
    /// moves straight at it reports 9.
    /// </summary>
    public static bool SphereCast(
        Vector3 center,
        float radius,
        Vector3 direction,
        out RaycastHit hit,
        float maxDistance = float.PositiveInfinity,
        int layerMask = DefaultRaycastLayers,
        TriggerQuery triggers = TriggerQuery.Default
    ) =>
        World.Scene.Cast(
            Cast.Of(ConvexShape.Sphere(center, radius), direction, maxDistance),
            Filter(layerMask, triggers),
            out hit
        );

    /// <summary>
    /// Gives one hit for each collider, even where the sphere would touch several triangles of the
    /// same mesh.
    /// </summary>
    public static RaycastHit[] SphereCastAll(
        Vector3 center,
        float radius,
        Vector3 direction,
        float maxDistance = float.PositiveInfinity,
        int layerMask = DefaultRaycastLayers,
        TriggerQuery triggers = TriggerQuery.Default
    ) =>
        [
            .. World.Scene.CastAll(
                Cast.Of(ConvexShape.Sphere(center, radius), direction, maxDistance),
                Filter(layerMask, triggers)
            ),
        ];

    /// <summary>
    /// The array must not be null, as Fill reads its length. An array of length 0 gives 0 even if
    /// the sphere hits something.
    /// </summary>
    public static int SphereCastNonAlloc(
        Vector3 center,
        float radius,
        Vector3 direction,
        RaycastHit[] results,
        float maxDistance = float.PositiveInfinity,
        int layerMask = DefaultRaycastLayers,
        TriggerQuery triggers = TriggerQuery.Default
    ) =>
        Fill(
            results,
            World.Scene.CastAll(
                Cast.Of(ConvexShape.Sphere(center, radius), direction, maxDistance),
                Filter(layerMask, triggers)
            )
        );

    /// <summary>The two points are the centres of the capsule's caps.</summary>
    public static bool CapsuleCast(
        Vector3 point1,
        Vector3 point2,
        float radius,
        Vector3 direction,
        float maxDistance = float.PositiveInfinity,
        int layerMask = DefaultRaycastLayers,
        TriggerQuery triggers = TriggerQuery.Default
    ) =>
        World.Scene.Cast(
            Cast.Of(ConvexShape.Capsule(point1, point2, radius), direction, maxDistance),
            Filter(layerMask, triggers),
            out _
        );

    /// <summary>
    /// Like the other casts, it leaves out what the capsule overlaps at its start, so false does
    /// not mean that the starting place is free.
    /// </summary>
    public static bool CapsuleCast(
        Vector3 point1,
        Vector3 point2,
        float radius,
        Vector3 direction,
        out RaycastHit hit,
        float maxDistance = float.PositiveInfinity,
        int layerMask = DefaultRaycastLayers,
        TriggerQuery triggers = TriggerQuery.Default
    ) =>
        World.Scene.Cast(
            Cast.Of(ConvexShape.Capsule(point1, point2, radius), direction, maxDistance),
            Filter(layerMask, triggers),
            out hit
        );

    public static RaycastHit[] CapsuleCastAll(
        Vector3 point1,
        Vector3 point2,
        float radius,
        Vector3 direction,
        float maxDistance = float.PositiveInfinity,
        int layerMask = DefaultRaycastLayers,
        TriggerQuery triggers = TriggerQuery.Default
    ) =>
        [
            .. World.Scene.CastAll(
                Cast.Of(ConvexShape.Capsule(point1, point2, radius), direction, maxDistance),
                Filter(layerMask, triggers)
            ),
        ];

    /// <summary>
    /// The two points are the centres of the caps, as in CapsuleCast, so the capsule reaches one
    /// radius beyond each of them.
    /// </summary>
    public static int CapsuleCastNonAlloc(
        Vector3 point1,
        Vector3 point2,
        float radius,
        Vector3 direction,
        RaycastHit[] results,
        float maxDistance = float.PositiveInfinity,
        int layerMask = DefaultRaycastLayers,
        TriggerQuery triggers = TriggerQuery.Default
    ) =>
        Fill(
            results,
            World.Scene.CastAll(
                Cast.Of(ConvexShape.Capsule(point1, point2, radius), direction, maxDistance),
                Filter(layerMask, triggers)
            )
        );

    /// <summary>
    /// The rotation turns the box itself and has no effect on the direction, which is given in the
    /// same space as the centre.
    /// </summary>
    public static bool BoxCast(
        Vector3 center,
        Vector3 halfExtents,
        Quaternion rotation,
        Vector3 direction,
        float maxDistance = float.PositiveInfinity,
        int layerMask = DefaultRaycastLayers,
        TriggerQuery triggers = TriggerQuery.Default
    ) =>
        World.Scene.Cast(
            Cast.Of(ConvexShape.Box(center, halfExtents, rotation), direction, maxDistance),
            Filter(layerMask, triggers),
            out _
        );

    public static bool BoxCast(
        Vector3 center,
        Vector3 halfExtents,
        Quaternion rotation,
        Vector3 direction,
        out RaycastHit hit,
        float maxDistance = float.PositiveInfinity,
        int layerMask = DefaultRaycastLayers,
        TriggerQuery triggers = TriggerQuery.Default
    ) =>
        World.Scene.Cast(
            Cast.Of(ConvexShape.Box(center, halfExtents, rotation), direction, maxDistance),
            Filter(layerMask, triggers),
            out hit
        );

    public static RaycastHit[] BoxCastAll(
        Vector3 center,
        Vector3 halfExtents,
        Quaternion rotation,
        Vector3 direction,
        float maxDistance = float.PositiveInfinity,
        int layerMask = DefaultRaycastLayers,
        TriggerQuery triggers = TriggerQuery.Default
    ) =>
        [
            .. World.Scene.CastAll(
                Cast.Of(ConvexShape.Box(center, halfExtents, rotation), direction, maxDistance),
                Filter(layerMask, triggers)
            ),
        ];

    /// <summary>
    /// A result equal to the array's length may mean that further hits were left out. Only a
    /// smaller number shows that the list is complete.
    /// </summary>
    public static int BoxCastNonAlloc(
        Vector3 center,
        Vector3 halfExtents,
        Quaternion rotation,
        Vector3 direction,
        RaycastHit[] results,
        float maxDistance = float.PositiveInfinity,
        int layerMask = DefaultRaycastLayers,
        TriggerQuery triggers = TriggerQuery.Default
    ) =>
        Fill(
            results,
            World.Scene.CastAll(
                Cast.Of(ConvexShape.Box(center, halfExtents, rotation), direction, maxDistance),
                Filter(layerMask, triggers)
            )
        );

    /// <summary>
    /// Leaves out the layer IgnoreRaycastLayer by default, whereas OverlapSphere searches all
    /// layers. With the defaults, a collider on layer 2 alone gives false here, yet OverlapSphere
    /// returns it. Pass the same mask to both if their answers must agree.
    /// </summary>
    public static bool CheckSphere(
        Vector3 center,
        float radius,
        int layerMask = DefaultRaycastLayers,
        TriggerQuery triggers = TriggerQuery.Default
    ) => !World.Scene.Overlap(ConvexShape.Sphere(center, radius), Filter(layerMask, triggers)).IsEmpty;

    public static Collider[] OverlapSphere(
        Vector3 center,
        float radius,
        int layerMask = AllLayers,
        TriggerQuery triggers = TriggerQuery.Default
    ) => ToArray(World.Scene.Overlap(ConvexShape.Sphere(center, radius), Filter(layerMask, triggers)));

    /// <summary>
    /// Takes an array with nullable elements, since slots beyond the returned number are not
    /// written and may well be null.
    /// </summary>
    public static int OverlapSphereNonAlloc(
        Vector3 center,
        float radius,
        Collider?[] results,
        int layerMask = AllLayers,
        TriggerQuery triggers = TriggerQuery.Default
    ) => Fill(results, World.Scene.Overlap(ConvexShape.Sphere(center, radius), Filter(layerMask, triggers)));

    /// <summary>
    /// The scene gathers the whole list of overlaps first, and only then is it tested for being
    /// empty.
    /// </summary>
    public static bool CheckCapsule(
        Vector3 point1,
        Vector3 point2,
        float radius,
        int layerMask = DefaultRaycastLayers,
        TriggerQuery triggers = TriggerQuery.Default
    ) => !World.Scene.Overlap(ConvexShape.Capsule(point1, point2, radius), Filter(layerMask, triggers)).IsEmpty;

    public static Collider[] OverlapCapsule(
        Vector3 point1,
        Vector3 point2,
        float radius,
        int layerMask = AllLayers,
        TriggerQuery triggers = TriggerQuery.Default
    ) => ToArray(World.Scene.Overlap(ConvexShape.Capsule(point1, point2, radius), Filter(layerMask, triggers)));

    public static int OverlapCapsuleNonAlloc(
        Vector3 point1,
        Vector3 point2,
        float radius,
        Collider?[] results,
        int layerMask = AllLayers,
        TriggerQuery triggers = TriggerQuery.Default
    ) => Fill(results, World.Scene.Overlap(ConvexShape.Capsule(point1, point2, radius), Filter(layerMask, triggers)));

    public static bool CheckBox(
        Vector3 center,
        Vector3 halfExtents,
        Quaternion rotation,
        int layerMask = DefaultRaycastLayers,
        TriggerQuery triggers = TriggerQuery.Default
    ) => !World.Scene.Overlap(ConvexShape.Box(center, halfExtents, rotation), Filter(layerMask, triggers)).IsEmpty;

    /// <summary>
    /// Finds what the box overlaps where it stands, whereas BoxCastAll leaves out exactly those
    /// colliders.
    /// </summary>
    public static Collider[] OverlapBox(
        Vector3 center,
        Vector3 halfExtents,
        Quaternion rotation,
        int layerMask = AllLayers,
        TriggerQuery triggers = TriggerQuery.Default
    ) => ToArray(World.Scene.Overlap(ConvexShape.Box(center, halfExtents, rotation), Filter(layerMask, triggers)));

    public static int OverlapBoxNonAlloc(
        Vector3 center,
        Vector3 halfExtents,
        Quaternion rotation,
        Collider?[] results,
        int layerMask = AllLayers,
        TriggerQuery triggers = TriggerQuery.Default
    ) =>
        Fill(results, World.Scene.Overlap(ConvexShape.Box(center, halfExtents, rotation), Filter(layerMask, triggers)));

    /// <summary>
    /// Boils the three trigger choices down to one bool. Default takes the value that
    /// QueriesHitTriggers has at the time of the call, so a change to it counts from the next query
    /// on. Collide gives true and Ignore gives false, whatever that setting says.
    /// </summary>
    private static QueryFilter Filter(int layerMask, TriggerQuery triggers) =>
        new(layerMask, triggers == TriggerQuery.Default ? QueriesHitTriggers : triggers == TriggerQuery.Collide);

    /// <summary>
    /// Serves the casts. Elements beyond the returned number keep what an earlier query left in
    /// them, so callers must read only that many.
    /// </summary>
    private static int Fill(RaycastHit[] results, ReadOnlySpan<RaycastHit> hits)
    {
        int count = Math.Min(results.Length, hits.Length);
        // The span is cut first because CopyTo throws if the target is shorter than the source.
        // With 5 hits and room for 3, the first 3 are copied and 3 is returned.
        hits[..count].CopyTo(results);
        return count;
    }

    /// <summary>
    /// Serves the overlap queries and ToArray. It keeps the order in which the scene found the
    /// proxies and does not sort them.
    /// </summary>
    private static int Fill(Collider?[] results, ReadOnlySpan<ColliderProxy> found)
    {
        int count = Math.Min(results.Length, found.Length);
        // The scene deals in proxies but callers expect colliders, so the elements are converted
        // one by one instead of being copied as a block.
        for (int i = 0; i < count; i++)
            results[i] = found[i].Collider;
        return count;
    }

    private static Collider[] ToArray(ReadOnlySpan<ColliderProxy> found)
    {
        var colliders = new Collider[found.Length];
        // Both lengths are equal here, so Fill cuts nothing off and writes each slot. That is why
        // the returned number can be ignored and the array's elements need not be nullable.
        Fill(colliders, found);
        return colliders;
    }
}
