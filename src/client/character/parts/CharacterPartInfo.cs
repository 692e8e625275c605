/// <summary>The names of the bones that a part's mesh needs, by which <see cref="CombineMesh"/> binds it.</summary>
public class CharacterPartInfo : ScriptComponent
{
    public SkinnedRenderer? smr;
    public string? rootBone;

    /// <summary>In the order in which the mesh's vertices refer to them.</summary>
    public string?[]? boneInfo;

    /// <summary>Takes the names from the bones that the object's renderer has now.</summary>
    public void InitPartInfo()
    {
        smr = GetComponent<SkinnedRenderer>();
        if (smr == null)
        {
            DebugLog.Error($"No skinned mesh renderer was found on {Name}.");
            return;
        }
        if (smr.RootBone != null)
            rootBone = smr.RootBone.Name;
        if (smr.Bones.Length > 0)
            boneInfo = Array.ConvertAll(smr.Bones, bone => bone == null ? "" : bone.Name);
    }
}
