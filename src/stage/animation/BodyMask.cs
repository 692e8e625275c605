namespace Stage;

/// <summary>
/// Selects the bones that a layer animates. A listed bone stands for itself and its descendants, and the nearest listed
/// ancestor decides. With an empty <see cref="With"/>, everything that is not excluded is included.
/// </summary>
public sealed class BodyMask : DataAsset
{
    /// <summary>Animators cache what a mask selects: call Rebind after changing it.</summary>
    public string[] With = [];
    public string[] Without = [];

    internal bool Includes(SceneNode node, SceneNode root)
    {
        for (SceneNode? at = node; at != null; at = at == root ? null : at.Parent)
        {
            if (Without.Contains(at.Name))
                return false;
            if (With.Contains(at.Name))
                return true;
        }
        return With.Length == 0;
    }
}
