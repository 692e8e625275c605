using Stage.UIEvents;

namespace Stage.UI;

/// <summary>Changes the triangles of the graphic on the same object, each time they were built.</summary>
public abstract class MeshEffect : UIBehaviour, IMeshModifier
{
    protected Graphic? Graphic => GetComponent<Graphic>();

    protected override void WhenEnabled() => Changed();

    protected override void WhenDisabled() => Changed();

    /// <summary>Marks the graphic's mesh dirty.</summary>
    protected void Changed()
    {
        if (Graphic is var graphic && graphic != null)
            graphic.SetVerticesDirty();
    }

    public abstract void ModifyMesh(UiMesh mesh);
}
