namespace Stage.Animation;

/// <summary>
/// A running <see cref="AnimatorController"/>: parameter values and the states of each layer. States and parameters are
/// named by <see cref="Animator.StringToHash"/>; unknown ones, and unknown layers, are ignored and read as zero.
/// </summary>
public sealed class StateMachine
{
    private readonly AnimatorController definition;
    private readonly MachineLayer[] layers;
    private readonly double[] values;
    private readonly List<int> usedTriggers = [];
    private Animator? lastAnimator;
    private Rig? heldIn;

    internal StateMachine(AnimatorController controller)
    {
        Controller = controller;
        definition = controller.Definition;
        Calls = new(this);
        values = Array.ConvertAll(definition.Parameters, parameter => parameter.Default);
        layers = [.. definition.Layers.Select((layer, index) => new MachineLayer(this, layer, index))];
    }

    public AnimatorController Controller { get; private set; }
    public IReadOnlyList<AnimatorParameter> Parameters => definition.Parameters;
    public int LayerCount => layers.Length;

    internal HookQueue Calls { get; }
    internal IEnumerable<StateHook> Hooks => layers.SelectMany(layer => layer.Hooks);

    public string GetLayerName(int layer) => Layer(layer)?.Definition.Name ?? "";

    public int GetLayerIndex(string name) => Array.FindIndex(layers, layer => layer.Definition.Name == name);

    public float GetLayerWeight(int layer) => Layer(layer)?.Weight ?? 0f;

    /// <summary>The first layer always has full weight.</summary>
    public void SetLayerWeight(int layer, float weight)
    {
        if (layer > 0)
            Layer(layer)?.Weight = Sanitize.Weight(weight);
    }

    public bool HasState(int layer, int state) => Layer(layer)?.IndexOf(state) >= 0;

    public bool IsInTransition(int layer) => Layer(layer)?.IsFading ?? false;

    /// <summary>During a cross-fade this is the state that fades out.</summary>
    public AnimatorStateInfo GetCurrentState(int layer) => Layer(layer)?.CurrentInfo ?? default;

    public AnimatorStateInfo GetNextState(int layer) => Layer(layer)?.NextInfo ?? default;

    public AnimatorTransitionInfo GetTransition(int layer) => Layer(layer)?.TransitionInfo ?? default;

    public AnimationClip? GetCurrentClip(int layer) => Layer(layer)?.CurrentClip;

    /// <summary>
    /// Switches to a state at once. Layer -1 is the first layer that has the state. Without a time, a state that is
    /// already playing goes on, and any other starts from its beginning.
    /// </summary>
    public void Play(int state, int layer = -1, float? normalizedTime = null)
    {
        if (Find(state, layer) is var (found, index) && (normalizedTime is not null || !found.IsSettledIn(index)))
            found.Start(index, normalizedTime ?? 0f, 0f);
    }

    /// <summary>
    /// Fades to a state, even to the current one. The duration is a fraction of the current state's length. A fade that
    /// is asked for in every frame begins once.
    /// </summary>
    public void CrossFade(int state, float normalizedDuration, int layer = -1, float normalizedTime = 0f)
    {
        if (Find(state, layer) is var (found, index))
            found.FadeTo(index, normalizedTime, normalizedDuration * found.CurrentInfo.Length);
    }

    /// <summary>Fades to a state. The duration and the time at which the state starts are in seconds.</summary>
    public void CrossFadeInFixedTime(int state, float duration, int layer = -1, float time = 0f)
    {
        if (Find(state, layer) is var (found, index))
            found.FadeTo(index, time / found.ClipLength(index), duration);
    }

    public bool GetBool(int id) => Get(id) != 0;

    public float GetFloat(int id) => (float)Get(id);

    public int GetInteger(int id) => (int)Get(id);

    public void SetBool(int id, bool value) => Set(id, value ? 1 : 0);

    public void SetFloat(int id, float value) => Set(id, value);

    public void SetInteger(int id, int value) => Set(id, value);

    /// <summary>A trigger stays set until a transition uses it.</summary>
    public void SetTrigger(int id) => Set(id, 1);

    public void ResetTrigger(int id) => Set(id, 0);

    /// <summary>Goes on with another controller if that has the same definition.</summary>
    internal bool TrySwitchTo(AnimatorController? controller)
    {
        if (controller == null || controller.Definition != definition)
            return false;
        (Controller, heldIn) = (controller, null);
        return true;
    }

    internal void Advance(double delta)
    {
        foreach (MachineLayer layer in layers)
            layer.Advance(delta);
        // Triggers are reset only now, so that one trigger can start a transition on every layer.
        foreach (int trigger in usedTriggers)
            values[trigger] = 0;
        usedTriggers.Clear();
    }

    internal void AddTo(Pose pose, float weight)
    {
        if (heldIn != pose.Rig)
        {
            heldIn = pose.Rig;
            foreach (AnimationClip clip in Controller.AnimationClips)
                heldIn.Hold(clip);
        }
        if (layers is [var only] && only.Definition.Mask == null)
        {
            only.AddTo(pose, weight);
            return;
        }
        using Pose stack = Pose.Rent(pose.Rig);
        foreach (MachineLayer layer in layers)
        {
            if (layer.Weight == 0f)
                continue;
            using Pose one = Pose.Rent(pose.Rig);
            layer.AddTo(one, 1f);
            stack.Overlay(one, layer.Weight, layer.Definition.Mask);
        }
        pose.Add(stack, weight);
    }

    internal void RaiseHooks(Animator animator, bool withIk)
    {
        lastAnimator = animator;
        foreach (MachineLayer layer in layers)
            layer.QueueUpdateHooks(withIk);
        Calls.Raise(animator);
    }

    /// <summary>Calls the exit hooks, if the machine has ever run.</summary>
    internal void Stop()
    {
        Animator? animator = lastAnimator;
        lastAnimator = null;
        if (animator == null)
            return;
        foreach (MachineLayer layer in layers)
            layer.QueueExitHooks();
        Calls.Raise(animator);
    }

    /// <summary>Tests the conditions of a transition and, if they all hold, marks its triggers as used.</summary>
    internal bool TryTake(TransitionDefinition transition, bool needsTrigger)
    {
        foreach (Condition condition in transition.When)
        {
            if (!condition.Holds(values[condition.Parameter]))
                return false;
            needsTrigger &= !IsTrigger(condition);
        }
        if (needsTrigger)
            return false;
        foreach (Condition condition in transition.When)
            if (IsTrigger(condition))
                usedTriggers.Add(condition.Parameter);
        return true;
    }

    private bool IsTrigger(Condition condition) =>
        definition.Parameters[condition.Parameter].Type == AnimatorParameterType.Trigger;

    internal MachineLayer? Layer(int index) => (uint)index < (uint)layers.Length ? layers[index] : null;

    private (MachineLayer Layer, int State)? Find(int state, int layer)
    {
        for (int i = 0; i < layers.Length; i++)
            if ((layer < 0 || layer == i) && layers[i].IndexOf(state) is >= 0 and var index)
                return (layers[i], index);
        return null;
    }

    private double Get(int id) => IndexOf(id) is >= 0 and var index ? values[index] : 0;

    private void Set(int id, double value)
    {
        if (IndexOf(id) is >= 0 and var index && double.IsFinite(value))
            values[index] = value;
    }

    private int IndexOf(int id)
    {
        for (int i = 0; i < values.Length; i++)
            if (definition.Parameters[i].NameHash == id)
                return i;
        return -1;
    }
}
