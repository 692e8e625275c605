using Jitter2.Collision;
using Jitter2.Dynamics;
using Jitter2.LinearMath;
using SolverBody = Jitter2.Dynamics.RigidBody;

namespace Stage.Collisions;

/// <summary>
/// Finds the contacts of awake bodies and hands them to the solver, which caches them from step to step.
/// </summary>
internal sealed class ContactFinder(CollisionScene scene)
{
    /// <summary>Surfaces this close count as touching.</summary>
    private const float Margin = 0.005f;

    /// <summary>How far a body may sink into a flat mesh without catching on the edges between its triangles.</summary>
    private const float SeamDepth = 0.03f;

    /// <summary>The solver ignores this much of an overlap, and takes away a fixed share of the rest in each step.</summary>
    private const float IgnoredDepth = 0.01f;
    private const float SolvedShare = 0.187f;

    /// <summary>The solver itself lets nothing bounce that meets more slowly, in metres per second.</summary>
    public const float SlowestBounce = 1f;

    /// <summary>Bodies that meet more slowly do not bounce.</summary>
    public float BounceThreshold { get; set; } = SlowestBounce;

    /// <summary>The two sides of the contacts that are being added.</summary>
    /// <param name="Depth">The solver is told of no deeper overlap, so that it does not part the two too fast.</param>
    private readonly record struct Pair(
        SolverBody Obstacle,
        SolverBody Body,
        ulong ObstacleId,
        ulong BodyId,
        float Friction,
        float Bounciness,
        float Depth
    );

    public static bool Collides(RigidBody body, ColliderProxy obstacle) =>
        obstacle.Body == null
            ? obstacle.Carrier != body
            : (obstacle.Body.DetectCollisions && !body.IsJoinedTo(obstacle.Body));

    public void Register(RigidBody body, float delta)
    {
        foreach (ColliderProxy own in body.Colliders)
        {
            if (!own.IsPlaced || !own.IsConvex || !own.IsSolid)
                continue;
            SweptBox volume = new(own.Bounds.Padded(Margin));
            ReadOnlySpan<ColliderProxy> near = scene.FindCandidates(volume, new(Physics.AllLayers, false, own));
            foreach (ColliderProxy other in near)
            {
                // A pair of awake bodies is found from both sides, and is handled from one.
                if ((other.IsDynamic && other.Body!.IsMoving && other.Id > own.Id) || !Collides(body, other))
                    continue;
                var (friction, bounciness) = PhysicsMaterial.Combine(
                    own.Collider.SharedMaterial,
                    other.Collider.SharedMaterial
                );
                SolverBody obstacle = other.Body != null ? other.Body.Solver! : body.Solver!.World.NullBody;
                float partingSpeed = MathF.Min(
                    body.MaxDepenetrationVelocity,
                    other.Body != null ? other.Body.MaxDepenetrationVelocity : float.MaxValue
                );
                float depth = IgnoredDepth + partingSpeed * delta / SolvedShare;
                Pair pair = new(obstacle, body.Solver!, other.Id, own.Id, friction, bounciness, depth);
                foreach (ref readonly ConvexShape piece in scene.GetPieces(other, volume))
                    if (piece.Kind == ShapeKind.Triangle)
                        AddTriangleContacts(
                            pair with
                            {
                                ObstacleId = other.Id + 1 + (ulong)piece.TriangleIndex,
                            },
                            own.Shape,
                            piece
                        );
                    else if (
                        ShapeTests.Measure(own.Shape, piece) is var contact
                        && contact.Gap < Margin
                        && !IsSeam(contact, body, own, other, near)
                    )
                        AddConvexContacts(pair, own.Shape, piece, contact);
            }
        }
    }

    /// <summary>
    /// Whether a shape touches a box only at a seam, where another box adjoins that supports it already. The edge there
    /// would make what rolls over a floor of several boxes hop, and would trip up what slides.
    /// </summary>
    private static bool IsSeam(
        in Separation contact,
        RigidBody body,
        ColliderProxy own,
        ColliderProxy obstacle,
        ReadOnlySpan<ColliderProxy> near
    )
    {
        bool isRound = own.Shape.Radius > 0f;
        if (
            obstacle.Shape.Kind != ShapeKind.Box
            || (isRound ? IsOnFace(contact.Normal, obstacle.Shape) : obstacle.IsDynamic)
        )
            return false;
        ConvexShape edge = ConvexShape.Sphere(contact.Point, Margin);
        foreach (ColliderProxy other in near)
        {
            if (other == obstacle || !other.IsConvex || !Collides(body, other))
                continue;
            if (ShapeTests.Measure(edge, other.Shape).Gap > 0f)
                continue;
            Separation support = ShapeTests.Measure(own.Shape, other.Shape);
            if (isRound ? support.Gap < contact.Gap : IsLevel(own.Shape, contact, obstacle.Shape, support))
                return true;
        }
        return false;
    }

    /// <summary>
    /// Whether an obstacle blocks a shape only because that has sunk a little into the surface that supports it.
    /// </summary>
    private static bool IsLevel(
        in ConvexShape shape,
        in Separation contact,
        in ConvexShape obstacle,
        in Separation support
    )
    {
        Vector3 up = support.Normal;
        Vector3 top = obstacle.Position + obstacle.Support(up);
        Vector3 bottom = shape.Position + shape.Support(-up);
        return support.Gap < Margin
            && Vector3.Dot(contact.Normal, up) < 0.9f
            && Vector3.Dot(top - bottom, up) < IgnoredDepth + Margin;
    }

    private static bool IsOnFace(Vector3 normal, in ConvexShape box) =>
        IsAlong(normal, box.U) || IsAlong(normal, box.V) || IsAlong(normal, box.W);

    private static bool IsAlong(Vector3 normal, Vector3 axis) =>
        MathF.Abs(Vector3.Dot(normal, axis)) > 0.99999f * axis.Length;

    private void AddConvexContacts(in Pair pair, in ConvexShape shape, in ConvexShape obstacle, in Separation contact)
    {
        // Faces that lie on each other need several points at once, or a box would rock from corner to corner.
        CollisionManifold manifold = default;
        Vector3 point = contact.Point - shape.Position;
        manifold.BuildManifold(
            obstacle,
            shape,
            JQuaternion.Identity,
            JQuaternion.Identity,
            (obstacle.Position - shape.Position).ToSolver(),
            JVector.Zero,
            point.ToSolver(),
            (point + contact.Normal * contact.Gap).ToSolver(),
            contact.Normal.ToSolver()
        );
        for (int i = 0; i < manifold.Count; i++)
        {
            float gap = Vector3.Dot((manifold.ManifoldB[i] - manifold.ManifoldA[i]).ToStage(), contact.Normal);
            Add(pair, new(gap, contact.Normal, shape.Position + manifold.ManifoldA[i].ToStage()));
        }
    }

    private void AddTriangleContacts(in Pair pair, in ConvexShape shape, in ConvexShape triangle)
    {
        Vector3 normal = triangle.FaceNormal;
        float height = Vector3.Dot(shape.Position - triangle.Position, normal);
        float lowest = height + Vector3.Dot(shape.Support(-normal), normal);
        if (height < 0f || lowest > Margin)
            return;

        // Vertices over the face push straight out of it.
        bool hasLowest = false;
        for (int i = 0; i < shape.VertexCount; i++)
        {
            Vector3 vertex = shape.GetVertex(i);
            float above = height + Vector3.Dot(vertex, normal);
            Vector3 onFace = shape.Position + vertex - normal * above;
            if (above - shape.Radius < Margin && ConvexShape.IsInTriangle(triangle.Barycentric(onFace)))
            {
                Add(pair, new(above - shape.Radius, normal, onFace));
                hasLowest |= above - shape.Radius < lowest + 1e-4f;
            }
        }
        if (hasLowest)
            return;

        // Otherwise the shape may lie across an edge or a corner of the triangle.
        Separation edge = ShapeTests.Measure(shape, triangle);
        if (!(edge.Gap < 0f))
            return;
        bool isSeam = (shape.Radius == 0f && lowest > -SeamDepth) || Vector3.Dot(edge.Normal, normal) < 0f;
        Add(pair, isSeam ? edge with { Normal = normal } : edge);
    }

    private void Add(in Pair pair, in Separation contact)
    {
        if (!contact.Point.InRange() || !(contact.Normal.SqrLength > 0.5f) || !float.IsFinite(contact.Gap))
            return;
        JVector onObstacle = contact.Point.ToSolver();
        JVector onBody = (contact.Point + contact.Normal * MathF.Max(contact.Gap, -pair.Depth)).ToSolver();
        JVector normal = contact.Normal.ToSolver();

        // The order of the two sides must not depend on which of them is awake.
        Arbiter arbiter;
        if (pair.ObstacleId < pair.BodyId)
            pair.Body.World.GetOrCreateArbiter(pair.ObstacleId, pair.BodyId, pair.Obstacle, pair.Body, out arbiter);
        else
            pair.Body.World.GetOrCreateArbiter(pair.BodyId, pair.ObstacleId, pair.Body, pair.Obstacle, out arbiter);
        arbiter.Handle.Data.Friction = pair.Friction;
        bool isTooSlow = BounceThreshold > SlowestBounce && Approach(pair, onObstacle, normal) < BounceThreshold;
        arbiter.Handle.Data.Restitution = isTooSlow ? 0f : pair.Bounciness;
        if (arbiter.Body1 == pair.Obstacle)
            pair.Body.World.RegisterContact(arbiter, onObstacle, onBody, normal);
        else
            pair.Body.World.RegisterContact(arbiter, onBody, onObstacle, -normal);
    }

    /// <summary>The speed at which the two sides meet at a point.</summary>
    private static float Approach(in Pair pair, JVector point, JVector normal)
    {
        return JVector.Dot(SpeedOf(pair.Obstacle) - SpeedOf(pair.Body), normal);

        JVector SpeedOf(SolverBody body) => body.Velocity + body.AngularVelocity % (point - body.Position);
    }
}
