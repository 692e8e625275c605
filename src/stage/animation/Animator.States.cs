using Stage.Animation;

namespace Stage;

// States, layers and parameters. Each name may be given as its hash. Unknown states, layers and parameters are ignored.
public sealed partial class Animator
{
    public int LayerCount => Machine?.LayerCount ?? 0;
    public int ParameterCount => Machine?.Parameters.Count ?? 0;
    public AnimatorParameter[] Parameters => [.. Machine?.Parameters ?? []];

    public AnimatorParameter GetParameter(int index) => Parameters[index];

    public string GetLayerName(int layer) => Machine?.GetLayerName(layer) ?? "";

    /// <summary>Returns -1 if there is no layer of that name.</summary>
    public int GetLayerIndex(string name) => Machine?.GetLayerIndex(name) ?? -1;

    public float GetLayerWeight(int layer) => Machine?.GetLayerWeight(layer) ?? 0f;

    public void SetLayerWeight(int layer, float weight) => Machine?.SetLayerWeight(layer, weight);

    public bool HasState(int layer, int state) => Machine?.HasState(layer, state) ?? false;

    public bool HasState(int layer, string state) => HasState(layer, StringToHash(state));

    public bool IsInTransition(int layer) => Machine?.IsInTransition(layer) ?? false;

    public AnimatorStateInfo GetCurrentAnimatorStateInfo(int layer) => Machine?.GetCurrentState(layer) ?? default;

    public AnimatorStateInfo GetNextAnimatorStateInfo(int layer) => Machine?.GetNextState(layer) ?? default;

    public AnimatorTransitionInfo GetAnimatorTransitionInfo(int layer) => Machine?.GetTransition(layer) ?? default;

    public AnimationClip? GetCurrentClip(int layer) => Machine?.GetCurrentClip(layer);

    /// <summary>
    /// Returns the clips that a layer plays. During a fade the last one is that of the next state, and the one before it
    /// that of the current state.
    /// </summary>
    public AnimationClip[] GetClips(int layer) => [.. ListClips(layer).Select(playing => playing.Clip)];

    /// <summary>Returns the weights of <see cref="GetClips"/> in the same order.</summary>
    public float[] GetClipWeights(int layer) => [.. ListClips(layer).Select(playing => playing.Weight)];

    private List<(AnimationClip Clip, float Weight)> ListClips(int layer) => Machine?.Layer(layer)?.ListClips() ?? [];

    /// <summary>Returns the first state hook of a class. Each animator has its own copies of the hooks.</summary>
    public StateHook? GetBehaviour(Type type) => Machine?.Hooks.FirstOrDefault(type.IsInstanceOfType);

    /// <inheritdoc cref="StateMachine.Play"/>
    public void Play(int state, int layer = -1, float? normalizedTime = null) =>
        Machine?.Play(state, layer, normalizedTime);

    public void Play(string state, int layer = -1, float? normalizedTime = null) =>
        Play(HashOfState(state), layer, normalizedTime);

    /// <inheritdoc cref="StateMachine.CrossFade"/>
    public void CrossFade(int state, float normalizedDuration, int layer = -1, float normalizedTime = 0f) =>
        Machine?.CrossFade(state, normalizedDuration, layer, normalizedTime);

    public void CrossFade(string state, float normalizedDuration, int layer = -1, float normalizedTime = 0f) =>
        CrossFade(HashOfState(state), normalizedDuration, layer, normalizedTime);

    /// <inheritdoc cref="StateMachine.CrossFadeInFixedTime"/>
    public void CrossFadeInFixedTime(int state, float duration, int layer = -1, float time = 0f) =>
        Machine?.CrossFadeInFixedTime(state, duration, layer, time);

    public void CrossFadeInFixedTime(string state, float duration, int layer = -1, float time = 0f) =>
        CrossFadeInFixedTime(HashOfState(state), duration, layer, time);

    public void PlayInFixedTime(int state, int layer = -1, float time = 0f) =>
        CrossFadeInFixedTime(state, 0f, layer, time);

    public void PlayInFixedTime(string state, int layer = -1, float time = 0f) =>
        CrossFadeInFixedTime(state, 0f, layer, time);

    /// <summary>Playing a state that does not exist does nothing, so a misspelt name is pointed out here.</summary>
    private int HashOfState(string state)
    {
        int hash = StringToHash(state);
        for (int layer = 0; layer < LayerCount; layer++)
            if (HasState(layer, hash))
                return hash;
        DebugLog.Hint($"The animator of {Name} has no state \"{state}\".");
        return hash;
    }

    /// <summary>Setting a parameter that does not exist does nothing either.</summary>
    private int HashOfParameter(string name)
    {
        int hash = StringToHash(name);
        if (Machine is not { Parameters: var parameters })
            return hash;
        for (int i = 0; i < parameters.Count; i++)
            if (parameters[i].NameHash == hash)
                return hash;
        DebugLog.Hint($"The animator of {Name} has no parameter \"{name}\".");
        return hash;
    }

    public bool GetBool(int id) => Machine?.GetBool(id) ?? false;

    public bool GetBool(string name) => GetBool(StringToHash(name));

    public void SetBool(int id, bool value) => Machine?.SetBool(id, value);

    public void SetBool(string name, bool value) => SetBool(HashOfParameter(name), value);

    public float GetFloat(int id) => Machine?.GetFloat(id) ?? 0f;

    public float GetFloat(string name) => GetFloat(StringToHash(name));

    public void SetFloat(int id, float value) => Machine?.SetFloat(id, value);

    public void SetFloat(string name, float value) => SetFloat(HashOfParameter(name), value);

    /// <summary>Moves a parameter towards a value, covering about two thirds of the way in each damping time.</summary>
    public void SetFloat(int id, float value, float dampTime, float delta) =>
        SetFloat(id, dampTime > 0f ? Maths.Lerp(GetFloat(id), value, 1f - MathF.Exp(-delta / dampTime)) : value);

    public void SetFloat(string name, float value, float dampTime, float delta) =>
        SetFloat(HashOfParameter(name), value, dampTime, delta);

    public int GetInteger(int id) => Machine?.GetInteger(id) ?? 0;

    public int GetInteger(string name) => GetInteger(StringToHash(name));

    public void SetInteger(int id, int value) => Machine?.SetInteger(id, value);

    public void SetInteger(string name, int value) => SetInteger(HashOfParameter(name), value);

    public void SetTrigger(int id) => Machine?.SetTrigger(id);

    public void SetTrigger(string name) => SetTrigger(HashOfParameter(name));

    public void ResetTrigger(int id) => Machine?.ResetTrigger(id);

    public void ResetTrigger(string name) => ResetTrigger(HashOfParameter(name));
}
