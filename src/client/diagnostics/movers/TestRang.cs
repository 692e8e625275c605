/// <summary>Keeps <see cref="range"/>, a child of <see cref="rangeParent"/>, on a target that has no parent.</summary>
public class TestRang : ScriptComponent
{
    public SceneNode? rangeParent;
    public SceneNode? range;
    public SceneNode? target;

    public Vector3 InverseVector3 { get; private set; }

    protected override void EachFrame()
    {
        InverseVector3 = rangeParent!.InverseTransformPoint(target!.LocalPosition);
        range!.LocalPosition = InverseVector3;
    }
}
