using static SkillEditor.ActionEnum;

/// <summary>
/// Sits on a character's attack and hit colliders, and reports an attack collider that enters this one.
/// </summary>
public class ColliderListener : ScriptComponent
{
    public int actorId;
    public ActorAttackPartE actorPart;

    /// <summary>Whether the collider goes away after a hit.</summary>
    public bool IsColliderDestroy;

    /// <summary>Called on the attacker, with itself and the listener that it hit. The client never sets it.</summary>
    public Action<ColliderListener, ColliderListener>? actionAttackHit;

    [Authored]
    private bool colliderAttack;

    /// <summary>Whether this collider attacks.</summary>
    [NotAuthored]
    public bool ColliderAttack
    {
        get => colliderAttack;
        set => colliderAttack = value;
    }

    protected override void WhenTriggerEntered(Collider other)
    {
        if (other.AttachedBody == null)
            return;
        ColliderListener? attacker = other.GetComponent<ColliderListener>();
        if (attacker != null && attacker.colliderAttack)
            attacker.actionAttackHit?.Invoke(attacker, this);
    }
}
