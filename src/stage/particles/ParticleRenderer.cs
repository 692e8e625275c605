using Stage.Graphics;
using Stage.Particles;

namespace Stage;

public enum ParticleRenderMode
{
    /// <summary>Quads that face the camera.</summary>
    Billboard,

    /// <summary>
    /// Quads that are stretched along their velocity. The texture's u runs from the tail to the head.
    /// </summary>
    Stretched,

    /// <summary>Quads that lie flat, like ripples on the ground.</summary>
    Horizontal,

    /// <summary>Quads that stand upright and turn towards the camera around the y axis.</summary>
    Vertical,

    /// <summary>Quads in the object's own xy plane.</summary>
    Local,
    Mesh,
    None,
}

/// <summary>The order in which the particles of one system are drawn.</summary>
public enum ParticleSort
{
    YoungestInFront,
    OldestInFront,
    Distance,
}

/// <summary>Draws the particles of its object's <see cref="ParticleSystem"/> in one draw call.</summary>
public sealed class ParticleRenderer : EffectRenderer
{
    private ParticleSystem? system;
    private int[] order = [];
    private float[] depths = [];

    public ParticleRenderMode Mode { get; set; }
    public ParticleSort Sort { get; set; }

    /// <summary>The length of a stretched particle, as a multiple of its height.</summary>
    public float LengthScale { get; set; } = 2f;

    /// <summary>Lengthens a stretched particle by the distance that it travels in this many seconds.</summary>
    public float VelocityScale { get; set; }

    /// <summary>
    /// Shifts each quad from its particle's position, in multiples of its size. (0, 0.5) stands it on its base.
    /// </summary>
    public Vector2 Pivot { get; set; }

    /// <summary>What <see cref="ParticleRenderMode.Mesh"/> draws: the first sub-mesh, without normals.</summary>
    public Mesh? Mesh { get; set; }

    /// <summary>Passes the two custom data streams to the shader as vertexUv2 and vertexUv3.</summary>
    public bool SendsCustomData { get; set; }

    private ParticleSystem? System => system != null ? system : system = GetComponent<ParticleSystem>();

    public override Bounds Bounds
    {
        get
        {
            if (System == null || (System.ParticleCount == 0 && System.TrailSet is null))
                return new(Node.Position, Vector3.Zero);
            EmitterFrame frame = new(System);
            if (System.TrailSet is null)
                return ParticleBounds(System, frame);
            var (points, width) = System.TrailSet.Measure();
            Bounds trails = points.Transformed(frame.SimulationToWorld);
            trails.Extents += Vector3.One * (width * MathF.Abs(frame.SizeScale.X) * 0.5f);
            if (System.ParticleCount > 0)
                trails.Encapsulate(ParticleBounds(System, frame));
            return trails;
        }
    }

    internal override int SubMeshCount => DrawsTrailsApart ? 2 : 1;

    /// <summary>True if a second material is there for the trails.</summary>
    private bool DrawsTrailsApart =>
        SharedMaterials.Length > 1 && System != null && (System.Trails.Enabled || System.TrailSet is not null);

    private Bounds ParticleBounds(ParticleSystem system, in EmitterFrame frame)
    {
        ParticleOverLife life = system.OverLife;
        var (positions, size, speed) = system.Buffer.Extents;
        Vector3 scales = Vector3.Max(frame.SizeScale, -frame.SizeScale);
        float scale = MathF.Max(scales.X, MathF.Max(scales.Y, scales.Z));
        size *= scale * (life.Enabled ? life.Size.Peak : 1f) * (system.BySpeed.Enabled ? system.BySpeed.Size.Peak : 1f);
        float reach = size * (0.75f + Pivot.Length);
        if (Mode == ParticleRenderMode.Mesh && Mesh != null)
            reach = size * (Mesh.Bounds.Center.Length + Mesh.Bounds.Extents.Length);
        else if (Mode == ParticleRenderMode.Stretched)
        {
            speed += life.VelocityX.Peak + life.VelocityY.Peak + life.VelocityZ.Peak;
            float length = size * MathF.Abs(LengthScale) + speed * MathF.Max(scale, 1f) * MathF.Abs(VelocityScale);
            reach += length * (0.5f + MathF.Abs(Pivot.X));
        }
        Bounds bounds = positions.Transformed(frame.SimulationToWorld);
        bounds.Extents += Vector3.One * reach;
        return bounds;
    }

    protected override void WhenCreated()
    {
        if (SharedMaterials.Length == 0)
            SharedMaterial = StageHost.Current.Graphics.BuiltIn.Particle;
    }

    public override void Build(DynamicGeometry geometry, Camera? camera)
    {
        if (System == null)
            return;
        AddTrails(System, geometry, camera);
        AddParticles(System, geometry, camera);
    }

    internal override void Build(DynamicGeometry geometry, Camera? camera, int subMesh)
    {
        if (!DrawsTrailsApart)
            Build(geometry, camera);
        else if (subMesh == 0)
            AddParticles(System!, geometry, camera);
        else
            AddTrails(System!, geometry, camera);
    }

    private void AddTrails(ParticleSystem source, DynamicGeometry geometry, Camera? camera)
    {
        if (source.TrailSet is not { } trails)
            return;
        trails.Build(geometry, camera);
        if (SendsCustomData)
            geometry.AddCustomData(geometry.QuadCount, default, default);
    }

    private void AddParticles(ParticleSystem source, DynamicGeometry geometry, Camera? camera)
    {
        if (source.ParticleCount == 0 || Mode == ParticleRenderMode.None)
            return;
        ParticleMesher mesher = new(source, this, camera);
        ReadOnlySpan<int> sorted = Sorted(source.Buffer.Live, mesher.DepthAxis);
        int before = geometry.QuadCount;
        if (Mode == ParticleRenderMode.Mesh)
            sorted = sorted[..mesher.AddMeshes(geometry, sorted)];
        else
            mesher.AddQuads(geometry, sorted);
        if (!SendsCustomData)
            return;
        foreach (int index in sorted)
            geometry.AddCustomData(
                (geometry.QuadCount - before) / sorted.Length,
                source.CustomDataOf(index, ParticleStream.Custom1),
                source.CustomDataOf(index, ParticleStream.Custom2)
            );
    }

    /// <summary>Returns the particles' indices in drawing order.</summary>
    private ReadOnlySpan<int> Sorted(ReadOnlySpan<Particle> particles, Vector3 depthAxis)
    {
        if (order.Length < particles.Length)
            order = new int[particles.Length * 2];
        Span<int> indices = order.AsSpan(0, particles.Length);
        for (int i = 0; i < indices.Length; i++)
            indices[i] = i;
        if (Sort == ParticleSort.OldestInFront)
            indices.Reverse();
        if (Sort != ParticleSort.Distance)
            return indices;
        Array.Resize(ref depths, order.Length);
        for (int i = 0; i < particles.Length; i++)
            depths[i] = -Vector3.Dot(particles[i].Position, depthAxis);
        depths.AsSpan(0, indices.Length).Sort(indices);
        return indices;
    }
}
