/// <summary>Releasing Space puts an object back to the origin, and its target at the same height.</summary>
public class Test_ArcWithFixationPos : ScriptComponent
{
    public SceneNode? obj;

    // These two are not used.
    public float offsetX;
    public float offsetZ;

    public SceneNode? Target;

    protected override void EachFrame()
    {
        if (!Input.GetKeyUp(KeyCode.Space))
            return;
        obj!.Position = Vector3.Zero;
        Target!.Position = Target.Position with { Y = 0f };
    }
}
