/// <summary>
/// Lights a character with the second spot light while it is in its state "Show", and else with the first.
/// </summary>
public class ShowControl : ScriptComponent
{
    public SceneObject? SpotLight1;
    public SceneObject? SpotLight2;
    public Animator? ChaAnimator;

    protected override void EachFrame()
    {
        if (SpotLight1 == null || SpotLight2 == null)
            return;
        bool showing = ChaAnimator != null && ChaAnimator.GetCurrentAnimatorStateInfo(0).IsName("Show");
        SpotLight1.SetActive(!showing);
        SpotLight2.SetActive(showing);
    }
}
