using Stage.Particles;

namespace Stage;

public enum ParticleShapeKind
{
    /// <summary>A disc in the xy plane, from which particles fan out along +z.</summary>
    Cone,
    Sphere,

    /// <summary>The half of a sphere on the +z side.</summary>
    Hemisphere,

    /// <summary>A box of size <see cref="ParticleShape.Scale"/>. Particles fly along +z.</summary>
    Box,

    /// <summary>A disc in the xy plane. Particles fly outwards.</summary>
    Circle,

    /// <summary>A line along x, reaching one radius each way. Particles fly along +y.</summary>
    Edge,
    Mesh,
    MeshRenderer,

    /// <summary>The mesh of a skinned renderer in its current pose.</summary>
    SkinnedRenderer,
}

/// <summary>Where on a mesh particles are born. They fly along its normals.</summary>
public enum ParticleMeshEmission
{
    Vertex,

    /// <summary>Evenly over the surface.</summary>
    Triangle,
}

/// <summary>
/// Where particles are born and in which direction they start. While it is disabled, or its mesh is missing, they start
/// at the object's origin and fly along +z.
/// </summary>
[Serializable]
public sealed class ParticleShape
{
    private MeshSampler? sampler;

    public bool Enabled { get; set; } = true;
    public ParticleShapeKind Kind { get; set; }
    public float Radius { get; set; } = 1f;

    /// <summary>
    /// The fraction of the radius that emits, from the outside: 0 is only the rim, 1 the whole volume.
    /// </summary>
    public float Thickness { get; set; } = 1f;

    /// <summary>The angle between a cone's axis and its side, in degrees.</summary>
    public float Angle { get; set; } = 25f;

    /// <summary>How many degrees of a cone or circle emit, counted from +x towards +y.</summary>
    public float Arc { get; set; } = 360f;

    /// <summary>Blends the direction towards a random one, from 0 to 1.</summary>
    public float RandomDirection { get; set; }

    /// <summary>The shape's placement within its object. Shapes that follow a renderer ignore it.</summary>
    public Vector3 Position { get; set; }
    public Quaternion Rotation { get; set; } = Quaternion.Identity;
    public Vector3 Scale { get; set; } = Vector3.One;

    public Mesh? Mesh { get; set; }
    public MeshRenderer? MeshRenderer { get; set; }
    public SkinnedRenderer? SkinnedRenderer { get; set; }
    public ParticleMeshEmission MeshEmission { get; set; }

    /// <summary>Picks a new particle's position and unit direction.</summary>
    /// <returns>True if they are in world space, false if they are in the object's space.</returns>
    internal bool Sample(ref ParticleRandom random, out Vector3 position, out Vector3 direction)
    {
        (position, direction) = (Vector3.Zero, Vector3.Forward);
        if (!Enabled)
            return false;
        bool isInWorld = SampleRenderer(ref random, ref position, ref direction);
        if (!isInWorld)
        {
            (position, direction) = SampleLocal(ref random);
            position = Position + Rotation * Vector3.Scale(position, Scale);
            direction = Rotation * direction;
        }
        if (RandomDirection > 0f)
            direction = Vector3.Lerp(direction, random.OnSphere(), RandomDirection).Normalized;
        return isInWorld;
    }

    private (Vector3 Position, Vector3 Direction) SampleLocal(ref ParticleRandom random)
    {
        float inner = 1f - Maths.Clamp01(Thickness);
        switch (Kind)
        {
            case ParticleShapeKind.Sphere or ParticleShapeKind.Hemisphere:
                Vector3 outwards = random.OnSphere();
                if (Kind == ParticleShapeKind.Hemisphere)
                    outwards.Z = MathF.Abs(outwards.Z);
                // The roots here and below spread the particles evenly over the volume or area.
                float depth = MathF.Cbrt(Maths.Lerp(inner * inner * inner, 1f, random.Next()));
                return (outwards * (Radius * depth), outwards);
            case ParticleShapeKind.Cone or ParticleShapeKind.Circle:
                var (y, x) = MathF.SinCos(random.Next() * Arc * Maths.DegToRad);
                Vector3 radial = new(x, y, 0f);
                float reach = MathF.Sqrt(Maths.Lerp(inner * inner, 1f, random.Next()));
                if (Kind == ParticleShapeKind.Circle)
                    return (radial * (Radius * reach), radial);
                var (sin, cos) = MathF.SinCos(reach * Angle * Maths.DegToRad);
                return (radial * (Radius * reach), radial * sin + Vector3.Forward * cos);
            case ParticleShapeKind.Box:
                return (new(random.Next() - 0.5f, random.Next() - 0.5f, random.Next() - 0.5f), Vector3.Forward);
            case ParticleShapeKind.Edge:
                return (Vector3.Right * (Radius * (random.Next() * 2f - 1f)), Vector3.Up);
            case ParticleShapeKind.Mesh when HasVertices(Mesh):
                return SampleMesh(Mesh!, null, ref random);
            default:
                return (Vector3.Zero, Vector3.Forward);
        }
    }

    /// <summary>Returns false unless the shape follows a renderer that exists and has a readable mesh.</summary>
    private bool SampleRenderer(ref ParticleRandom random, ref Vector3 position, ref Vector3 direction)
    {
        Mesh? mesh = null;
        Renderer? renderer = null;
        if (Kind == ParticleShapeKind.MeshRenderer && MeshRenderer != null)
            (renderer, mesh) = (MeshRenderer, MeshRenderer.Mesh);
        else if (
            Kind == ParticleShapeKind.SkinnedRenderer
            && SkinnedRenderer != null
            && SkinnedRenderer.SharedMesh != null
        )
            (renderer, mesh) = (SkinnedRenderer, SkinnedRenderer.Shaped());
        if (!HasVertices(mesh))
            return false;

        if (renderer is SkinnedRenderer { Bones.Length: > 0 } skin && mesh!.BoneWeights.Length >= mesh.VertexCount)
        {
            (position, direction) = SampleMesh(mesh, skin.Pose(), ref random);
            return true;
        }
        (position, direction) = SampleMesh(mesh!, null, ref random);
        Matrix4x4 toWorld = renderer!.Node.LocalToWorld;
        (position, direction) = (toWorld.MultiplyPoint3x4(position), toWorld.MultiplyVector(direction).Normalized);
        return true;
    }

    private static bool HasVertices(Mesh? mesh) => mesh != null && mesh.VertexCount > 0;

    private (Vector3, Vector3) SampleMesh(Mesh mesh, Graphics.SkinPose? pose, ref ParticleRandom random) =>
        MeshEmission == ParticleMeshEmission.Triangle
            ? (sampler ??= new()).OnSurface(mesh, pose, ref random)
            : MeshSampler.AtVertex(mesh, pose, random.Next(mesh.VertexCount));
}
