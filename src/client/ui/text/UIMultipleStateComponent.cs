using Stage.UIEvents;

namespace TarnFramework.UI;

/// <summary>A component with several visual states, each described by a record.</summary>
public interface IMultipleStates<T>
{
    int DefaultState { get; }
    bool AffectedByParent { get; set; }
    int CurrentState { get; }
    void Initialize();
    bool SetState(int state, bool force = false);
    void AddState(T data, int insetIndex = -1);
    bool ChangeStateData(int index, T data);
    bool ResetState();
    bool ClearState();
}

/// <summary>Stores a list of states. The derived class decides how to apply them.</summary>
public class UIMultipleStateComponent<T> : UIBehaviour, IMultipleStates<T>
    where T : struct
{
    [Authored]
    private int mDefaultState = -1;

    [Authored]
    private List<T>? mStateDatas = [];
    private int mCurrentState;
    private bool hasState;
    private bool hasBegun;

    [NotAuthored]
    public int DefaultState
    {
        get => mDefaultState;
        set => mDefaultState = value;
    }
    public int CurrentState
    {
        get => mCurrentState;
        protected set => (mCurrentState, hasState) = (Math.Clamp(value, 0, StateCount), true);
    }
    public bool AffectedByParent { get; set; } = true;
    public int StateCount => mStateDatas?.Count ?? 0;

    protected override void WhenCreated()
    {
        base.WhenCreated();
        Begin();
    }

    /// <summary>
    /// Shows the default state, once. Scripts also use components on pages that have not been shown yet. What they set
    /// must come after the default state, so this does not wait for the creation hook.
    /// </summary>
    protected void Begin()
    {
        if (hasBegun || !IsInScene)
            return;
        hasBegun = true;
        Initialize();
        if (!hasState)
            ResetState();
    }

    public virtual void Initialize() => mStateDatas ??= [];

    /// <summary>Inserts a state. An index that is out of range appends it.</summary>
    public virtual void AddState(T data, int insetIndex = -1)
    {
        Initialize();
        mStateDatas!.Insert(insetIndex < 0 || insetIndex >= StateCount ? StateCount : insetIndex, data);
    }

    /// <summary>A negative index removes the last one.</summary>
    public virtual bool RemoveState(int index = -1)
    {
        if (StateCount == 0 || index >= StateCount)
            return false;
        mStateDatas!.RemoveAt(index < 0 ? StateCount - 1 : index);
        return true;
    }

    public virtual bool SetState(int targetState, bool force = false) => true;

    public virtual T? GetState(int index) => index >= 0 && index < StateCount ? mStateDatas![index] : null;

    /// <summary>False only when there are no states at all.</summary>
    public virtual bool ChangeStateData(int index, T data)
    {
        if (StateCount == 0)
            return false;
        if (index >= 0 && index < StateCount)
            mStateDatas![index] = data;
        return true;
    }

    public virtual bool ClearState()
    {
        if (mStateDatas is null)
            return false;
        mStateDatas.Clear();
        return true;
    }

    public virtual bool ResetState()
    {
        if (mDefaultState < 0 || StateCount == 0)
            return false;
        SetState(mDefaultState, true);
        return true;
    }
}
