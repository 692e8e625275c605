using Stage.Graphics;

namespace Stage;

/// <summary>
/// The base of renderers whose geometry is rebuilt for every draw, such as lines, trails and particles.
/// </summary>
public abstract class GeometryRenderer : Renderer
{
    /// <summary>Appends the quads as a camera sees them. A null camera means a viewer who looks along +z.</summary>
    public abstract void Build(DynamicGeometry geometry, Camera? camera);

    /// <summary>Appends the quads that one material draws. Without sub-meshes, each draws them all.</summary>
    internal virtual void Build(DynamicGeometry geometry, Camera? camera, int subMesh) => Build(geometry, camera);

    internal sealed override bool Fill(ref DrawCall call, Camera? camera)
    {
        call.Geometry = StageHost.Current.Graphics.ScratchGeometry;
        call.Matrix = Matrix4x4.Identity;
        call.Geometry.Clear();
        Build(call.Geometry, camera, call.SubMesh);
        return !call.Geometry.IsEmpty;
    }
}
