namespace VQ.UI;

public partial class VQ_UIText
{
    [Serializable]
    public class StateData
    {
        /// <summary>A label for authors. The code does not use it.</summary>
        public string name = "";
        public string localizedTableName = "";

        /// <summary>The id of the localised text, or 0 or less if the state does not set a text.</summary>
        public int localizedID;
        public Color color;
        public bool overrideColor;

        public StateData() { }

        public StateData(string name, string localizedTableName, int localizedID, Color color, bool overrideColor)
        {
            this.name = name;
            this.localizedTableName = localizedTableName;
            this.localizedID = localizedID;
            this.color = color;
            this.overrideColor = overrideColor;
        }
    }

    private int curState = -1;

    [Authored]
    private int mDefaultState = -1;

    [Authored]
    private List<StateData>? mStateDatas = [];

    [Authored]
    private bool m_affectedByParent = true;

    public virtual bool AffectedByParent => m_affectedByParent;

    public virtual int GetState() => curState;

    public virtual void InitStateData()
    {
        if (mStateDatas is not { Count: > 0 })
            mStateDatas = [new("Default", "StringUi", -1, Color, false)];
        foreach (int index in new[] { curState, mDefaultState, 0 })
            if (index >= 0 && index < mStateDatas.Count && ShowText(mStateDatas[index]))
                return;
    }

    private bool ShowText(StateData state)
    {
        if (state.localizedID <= 0)
            return false;
        if (isCreated && isFilled)
            return true; // the creation hook must not replace what a script has set
        _Args = null;
        SetText(GetLocalizationText(state.localizedTableName, state.localizedID, false));
        return true;
    }

    private void Show(int state)
    {
        curState = state;
        StateData data = mStateDatas![state];
        ShowText(data);
        if (data.overrideColor && !(isCreated && isColored))
            Color = data.color;
    }

    public virtual bool SetState(int state, bool force = false)
    {
        if (!force && state == curState)
            return false;
        if (mStateDatas is not { Count: > 0 })
            InitStateData();
        if (state < 0 || state >= mStateDatas!.Count)
            return false;
        Show(state);
        return true;
    }

    public virtual bool ResetState()
    {
        if (mDefaultState < 0)
            return false;
        curState = -1;
        if (mStateDatas is not { Count: > 0 })
            return false;
        mDefaultState = Math.Min(mDefaultState, mStateDatas.Count - 1);
        Show(mDefaultState);
        return true;
    }

    public virtual bool AddState(object? data, int insetIndex = -1)
    {
        if (data is not StateData state)
            return false;
        mStateDatas ??= [];
        mStateDatas.Insert(insetIndex < 0 ? mStateDatas.Count : insetIndex, state);
        return true;
    }

    public virtual bool ClearState()
    {
        if (mStateDatas is null)
            return false;
        mStateDatas.Clear();
        return true;
    }
}
