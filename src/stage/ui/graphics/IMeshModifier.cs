namespace Stage.UI;

/// <summary>Changes the triangles of a graphic on the same object, after every rebuild of them.</summary>
public interface IMeshModifier
{
    void ModifyMesh(UiMesh mesh);
}
