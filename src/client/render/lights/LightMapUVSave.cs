/// <summary>
/// Gives each "…_Far" model the lightmap placement of its sibling "…_Near", so that only the near one needs baking.
/// </summary>
public class LightMapUVSave : ScriptComponent
{
    public void mapLightmapUV()
    {
        foreach (MeshRenderer near in FindAll<MeshRenderer>())
        {
            SceneNode? parent = near.Node.Parent;
            if (parent == null || !near.Name.EndsWith("_Near", StringComparison.Ordinal))
                continue;
            SceneNode? far = Enumerable
                .Range(0, parent.ChildCount)
                .Select(parent.GetChild)
                .FirstOrDefault(child => child.Name.EndsWith("_Far", StringComparison.Ordinal));
            if (far != null)
                CopyRendererLightMap.Copy(near, far.GetComponent<MeshRenderer>());
        }
    }

    protected override void WhenStarted() => mapLightmapUV();
}
