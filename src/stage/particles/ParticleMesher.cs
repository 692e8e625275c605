/*
 * Each draw constructs a mesher, sorts the particles along its depth axis and passes the resulting
 * indices to the quad or the mesh method, which append vertices to the geometry in that order. The
 * constructor gathers the state that both share: particles, over-life and sheet settings, the
 * emitter's matrices and the view. Both get size, colour and texture area from the same three
 * helpers, while quads also need a pair of axes, shared by them all or worked out from each
 * velocity. Every particle drawn must yield the same number of quads, since the renderer divides
 * the quads added by the particles to attach custom data.
 */
using Stage.Graphics;

namespace Stage.Particles;

/// <summary>Turns the particles of one system into world-space quads, as one camera sees them.</summary>
internal readonly ref struct ParticleMesher
{
    /// <summary>Limits the memory that mesh particles can take. Particles beyond it are not drawn.</summary>
    private const int MaxMeshTriangles = 200_000;

    /// <summary>
    /// The order passed in holds indices into the system's live buffer, so this span must keep that
    /// buffer's order even after the by-speed changes.
    /// </summary>
    private readonly ReadOnlySpan<Particle> particles;
    private readonly ParticleRenderer renderer;
    private readonly ParticleOverLife? life;
    /// <summary>
    /// Null if the over-life module is off or there are too few particles to fill it for. Size and
    /// colour are then evaluated directly for each particle.
    /// </summary>
    private readonly LifeTable? table;
    private readonly ParticleSheet? sheet;
    private readonly EmitterFrame frame;
    private readonly Quaternion view;

    /// <summary>The camera's position, or null if its rays are parallel.</summary>
    private readonly Vector3? eye;

    public ParticleMesher(ParticleSystem system, ParticleRenderer renderer, Camera? camera)
    {
        this.renderer = renderer;
        particles = system.Buffer.Live;
        if (system.BySpeed.Enabled)
            particles = system.BySpeed.Apply(particles);
        life = system.OverLife.Enabled ? system.OverLife : null;
        // This fills the host's own table instead of a new one, so finish with one mesher before
        // constructing the next.
        if (life is not null && particles.Length >= LifeTable.MinParticles)
            table = StageHost.Current.Particles.LifeTable.Fill(life);
        sheet = system.Sheet.Enabled ? system.Sheet : null;
        frame = new(system);
        view = camera == null ? Quaternion.Identity : camera.Node.Rotation;
        eye = camera == null || camera.Orthographic ? null : camera.Node.Position;
    }

    /// <summary>The dot product of this and a particle's position grows with its depth in the view.</summary>
    public Vector3 DepthAxis => frame.SimulationToWorld.Transposed.MultiplyVector(view * Vector3.Forward);

    public void AddQuads(DynamicGeometry geometry, ReadOnlySpan<int> order)
    {
        Span<DynamicVertex> vertices = geometry.AddQuads(order.Length);
        var (right, up) = Axes();
        bool isStretched = renderer.Mode == ParticleRenderMode.Stretched;
        // Doubled because x and y below are half axes. A pivot of (0, 0.5) becomes (0, 1), which
        // moves the center up by y and leaves the bottom edge at the particle's position.
        Vector2 pivot = renderer.Pivot * 2f;
        bool hasPivot = pivot != Vector2.Zero;
        Vector2 halfScale = new(frame.SizeScale.X * 0.5f, frame.SizeScale.Y * 0.5f);
        for (int i = 0; i < order.Length; i++)
        {
            ref readonly Particle particle = ref particles[order[i]];
            float age = particle.Age;
            float growth = Growth(particle, age);
            float halfWidth = particle.StartSize.X * growth * halfScale.X;
            float halfHeight = particle.StartSize.Y * growth * halfScale.Y;
            Vector3 center = frame.SimulationToWorld.MultiplyPoint3x4(particle.Position);
            Vector3 x = right * halfWidth;
            Vector3 y = up * halfHeight;
            // Stretched quads take their direction from the velocity alone, so the particle's
            // rotation has no effect on them.
            if (isStretched)
                (x, y) = Stretch(particle, center, halfWidth, halfHeight);
            else if (particle.Rotation.Z != 0f)
            {
                // A positive angle turns the quad clockwise: at 90 degrees, x points along -up and
                // y along right.
                var (sin, cos) = MathF.SinCos(particle.Rotation.Z * Maths.DegToRad);
                x = (right * cos - up * sin) * halfWidth;
                y = (up * cos + right * sin) * halfHeight;
            }
            if (hasPivot)
                center += x * pivot.X + y * pivot.Y;

            Color32 color = ColorOf(particle, age);
            Rect uv = UvOf(particle, age);
            Span<DynamicVertex> quad = vertices.Slice(i * 4, 4);
            quad[0] = new(center - x - y, color, new(uv.X, uv.Y));
            quad[1] = new(center - x + y, color, new(uv.X, uv.YMax));
            quad[2] = new(center + x + y, color, new(uv.XMax, uv.YMax));
            quad[3] = new(center + x - y, color, new(uv.XMax, uv.Y));
        }
    }

    /// <summary>Returns how many of the particles were added.</summary>
    public int AddMeshes(DynamicGeometry geometry, ReadOnlySpan<int> order)
    {
        Mesh? mesh = renderer.Mesh;
        // Requiring three indices also keeps the triangle count above zero for the division below.
        if (mesh == null || mesh.VertexCount == 0 || mesh.Triangles.Length < 3)
            return 0;
        ReadOnlySpan<int> indices = mesh.Triangles;
        // One check of all indices up front lets the loop look up vertices without testing each
        // corner.
        if (indices.ContainsAnyExceptInRange(0, mesh.VertexCount - 1))
            return 0;
        int triangles = indices.Length / 3;
        // With 300 triangles per mesh, at most 666 particles are drawn. The cut drops the end of
        // the order, and the caller trims its own list to the returned count.
        int count = Math.Min(order.Length, MaxMeshTriangles / triangles);
        Quaternion emitter = renderer.Node.Rotation;
        foreach (int index in order[..count])
        {
            ref readonly Particle particle = ref particles[index];
            float age = particle.Age;
            Matrix4x4 toWorld = Matrix4x4.Trs(
                frame.SimulationToWorld.MultiplyPoint3x4(particle.Position),
                emitter * Quaternion.Euler(particle.Rotation with { Z = -particle.Rotation.Z }),
                Vector3.Scale(particle.StartSize, frame.SizeScale) * Growth(particle, age)
            );
            Color32 color = ColorOf(particle, age);
            Rect area = UvOf(particle, age);
            Span<DynamicVertex> vertices = geometry.AddQuads(triangles);
            for (int i = 0; i < vertices.Length; i++)
            {
                // The geometry takes only quads, so each triangle repeats its last corner: i = 4
                // to 7 reads indices 3, 4, 5 and 5.
                int corner = indices[i / 4 * 3 + Math.Min(i % 4, 2)];
                // A vertex without a uv samples the middle of the particle's sheet frame.
                Vector4 uv = corner < mesh.Uv.Length ? mesh.Uv[corner] : new(0.5f, 0.5f, 0f, 0f);
                vertices[i] = new(
                    toWorld.MultiplyPoint3x4(mesh.Vertices[corner]),
                    corner < mesh.Colors.Length ? Multiply(color, mesh.Colors[corner]) : color,
                    new(area.X + uv.X * area.Width, area.Y + uv.Y * area.Height)
                );
            }
        }
        return count;
    }

    private (Vector3 Right, Vector3 Up) Axes()
    {
        Vector3 right = view * Vector3.Right;
        return renderer.Mode switch
        {
            ParticleRenderMode.Horizontal => (Vector3.Right, Vector3.Forward),
            ParticleRenderMode.Vertical => ((right with { Y = 0f }).Normalized, Vector3.Up),
            ParticleRenderMode.Local => (renderer.Node.Right, renderer.Node.Up),
            _ => (right, view * Vector3.Up),
        };
    }

    /// <summary>Returns the half axes of a quad that lies along a particle's velocity and faces the camera.</summary>
    private (Vector3 Along, Vector3 Across) Stretch(
        in Particle particle,
        Vector3 center,
        float halfWidth,
        float halfHeight
    )
    {
        Vector3 velocity = particle.Velocity;
        // The simulation applies this velocity straight to the position and never stores it in the
        // particle, so it has to be added here.
        if (life is { HasVelocity: true })
            velocity += frame.OverLifeToSimulation.MultiplyVector(life.VelocityAt(particle.Age, particle.RandomSeed));
        velocity = frame.SimulationToWorld.MultiplyVector(velocity);
        float speed = velocity.Length;
        // A particle almost at rest has no usable direction, so it points up in the view.
        Vector3 along = speed > 1e-5f ? velocity / speed : view * Vector3.Up;
        // The cross product is perpendicular to both the line of sight and the velocity, which
        // turns the flat side to the camera. With perspective, the line of sight differs for each
        // particle.
        Vector3 across = Vector3.Cross(eye is { } position ? center - position : view * Vector3.Forward, along);
        // A half height of 0.5, length scale 2, speed 10 and velocity scale 0.1 give 1 + 0.5 =
        // 1.5, so the quad is 3 long.
        float halfLength = halfHeight * renderer.LengthScale + speed * renderer.VelocityScale * 0.5f;
        return (along * halfLength, across.Normalized * halfWidth);
    }

    private float Growth(in Particle particle, float age)
    {
        if (life is null)
            return 1f;
        float scale = life.Size.Pick(particle.RandomSeed, RandomChannel.Size);
        return life.Size.Curve is { } curve ? scale * (table?.SizeAt(age) ?? curve.Evaluate(age)) : scale;
    }

    private Color32 ColorOf(in Particle particle, float age) =>
        life?.Color is { } gradient
            ? Multiply(particle.StartColor, table?.ColorAt(age) ?? gradient.Evaluate(age))
            : particle.StartColor;

    private Rect UvOf(in Particle particle, float age) => sheet?.FrameAt(age, particle.RandomSeed) ?? new(0, 0, 1, 1);

    public static Color32 Multiply(Color32 color, Color32 by)
    {
        // Adding 127 rounds to the nearest value: 200 by 200 gives 40127 / 255 = 157, not 156. A
        // factor of 255 leaves the channel unchanged.
        static byte Scale(byte channel, byte factor) => (byte)(((uint)(channel * factor) + 127) / 255);
        return new(Scale(color.R, by.R), Scale(color.G, by.G), Scale(color.B, by.B), Scale(color.A, by.A));
    }
}
