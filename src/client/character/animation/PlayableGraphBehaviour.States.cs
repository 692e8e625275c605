using Stage.Animation;

// The state machine inside the graph. Each name may be given as its hash; unknown parameters are ignored.
public abstract partial class PlayableGraphBehaviour
{
    private const float StateFade = 0.1f;

    private static readonly int idle_hash = Animator.StringToHash("Idle");
    private static readonly int fight_hash = Animator.StringToHash("Fight");
    private static readonly int hit_hash = Animator.StringToHash("Hit");
    private static readonly int hit_hard_hash = Animator.StringToHash("HitHard");

    protected StateMachine? Machine => m_ctrlPlayable?.Machine;

    public bool HasParameter(int hash) => Machine?.Parameters.Any(parameter => parameter.NameHash == hash) ?? false;

    public void SetBool(int id, bool value)
    {
        if (Machine is null)
            DebugLog.Error($"{Name}   ctrlPlayable Is not Valid [{id}] [{value}]");
        else
            Machine.SetBool(id, value);
    }

    public void SetBool(string name, bool value) => SetBool(Animator.StringToHash(name), value);

    public void SetFloat(int id, float value) => Machine?.SetFloat(id, value);

    public void SetFloat(string name, float value) => SetFloat(Animator.StringToHash(name), value);

    public void SetInteger(int id, int value) => Machine?.SetInteger(id, value);

    public void SetInteger(string name, int value) => SetInteger(Animator.StringToHash(name), value);

    public void SetTrigger(int id) => Machine?.SetTrigger(id);

    public void SetTrigger(string name) => SetTrigger(Animator.StringToHash(name));

    public void ResetTrigger(int id) => Machine?.ResetTrigger(id);

    public void ResetTrigger(string name) => ResetTrigger(Animator.StringToHash(name));

    /// <summary>All zero unless the graph runs and <see cref="runtimeAnimatorController"/> is set.</summary>
    public AnimatorStateInfo GetCurrentAnimatorStateInfo(int layer) =>
        runtimeAnimatorController == null || Machine is null ? default : Machine.GetCurrentState(layer);

    public void SetLayerWeight(int layerIndex, float weight) => Machine?.SetLayerWeight(layerIndex, weight);

    /// <summary>
    /// Scripts may call this, but it has no effect: a graph keeps the state machine it was built with.
    /// </summary>
    public void SetRuntimeAnimatorController(AnimatorController? controller) { }

    /// <summary>
    /// Plays a state of the base layer, and returns whether it did. A hit reaction interrupts only a character that
    /// stands, has no loose clip, and whose second layer does not cover the first.
    /// </summary>
    /// <param name="minLayersForHits">A state machine with fewer layers plays no hit reactions.</param>
    protected bool TryPlayState(int id, int minLayersForHits)
    {
        if (Machine is not { } machine || !machine.HasState(0, id))
            return false;
        int current = machine.GetCurrentState(0).ShortNameHash;
        bool takesHits =
            machine.LayerCount >= minLayersForHits
            && machine.GetLayerWeight(1) != 1f
            && layerIndex == EActiveLayerIndex.Base
            && (current == idle_hash || current == fight_hash || current == hit_hash);
        if ((id == hit_hash || id == hit_hard_hash) && !takesHits)
            return false;
        if (machine.IsInTransition(0) || current == id)
            machine.CrossFade(id, StateFade, 0);
        else
            machine.Play(id);
        return true;
    }
}
