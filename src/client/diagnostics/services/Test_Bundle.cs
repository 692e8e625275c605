/// <summary>A singleton component that writes to the plain singleton <see cref="Test_Kill"/>.</summary>
public class Test_Bundle : VQ_SingletonSceneObject<Test_Bundle>
{
    public void ResssTrue() => Test_Kill.GetInstance().IsKill = true;

    public void ResssFalse() => Test_Kill.GetInstance().IsKill = false;

    /// <summary>Reads the previewed monster's material, which gives a debugger a place to look at it.</summary>
    protected override void EachFrame()
    {
        SceneObject? monster = SceneObject.Find("Monster_Preview");
        if (monster != null && monster.TryGetComponent(out SkinnedRenderer? skin))
            _ = skin.SharedMaterial;
    }
}
