using Stage.Graphics;
using Stage.UI;

namespace Client.Tests;

/// <summary>Captures the mesh of a graphic, after the effects that were added before it.</summary>
public sealed class MeshProbe : MeshEffect
{
    private UiVertex[] vertices = [];

    /// <summary>Rebuilds the graphic and returns its vertices.</summary>
    public static UiVertex[] Read(Graphic graphic)
    {
        MeshProbe probe = (MeshProbe)graphic.Owner.GetOrAddComponent(typeof(MeshProbe));
        graphic.SetVerticesDirty();
        graphic.Rebuild(RebuildStage.PreRender);
        return probe.vertices;
    }

    public override void ModifyMesh(UiMesh mesh) => vertices = mesh.Vertices.ToArray();
}
