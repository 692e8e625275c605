/// <summary>Two lists of objects of a template, for its script.</summary>
public class VQ_SceneObjectRefrences : ScriptComponent
{
    public List<SceneObject?> Refrences1 = [];
    public List<SceneObject?> Refrences2 = [];

    /// <summary>Returns null if the index is past the end.</summary>
    public SceneObject? Get1(int index) => index >= Refrences1.Count ? null : Refrences1[index];

    public SceneObject? Get2(int index) => index >= Refrences2.Count ? null : Refrences2[index];

    public void SetAllVisible1(bool visible) => SetAll(Refrences1, visible);

    public void SetAllVisible2(bool visible) => SetAll(Refrences2, visible);

    private static void SetAll(List<SceneObject?> objects, bool visible)
    {
        foreach (SceneObject? listed in objects)
            if (listed != null)
                listed.SetActive(visible);
    }
}
