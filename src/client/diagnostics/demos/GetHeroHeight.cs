/// <summary>Stands a clone of a character at the origin, seen from the side, to judge its height.</summary>
public class GetHeroHeight : ScriptComponent
{
    public SceneObject? hero;

    public SceneObject? attackHero { get; private set; }

    protected override void WhenCreated()
    {
        if (hero != null)
            attackHero = Instantiate(hero);
    }

    protected override void WhenStarted()
    {
        if (attackHero == null)
            return;
        if (attackHero.TryGetComponent(out Animator? animator))
            animator.SetTrigger("idle");
        attackHero.Node.SetPositionAndRotation(Vector3.Zero, Quaternion.Euler(0f, 90f, 0f));
    }
}
