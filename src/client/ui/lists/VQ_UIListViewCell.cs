using Stage.Events;
using Stage.UI;
using Stage.UIEvents;

namespace VQ.UI;

/// <summary>
/// The root of a list cell. It shows one of three states, and reports clicks on itself and its controls to the list,
/// which must be its third ancestor.
/// </summary>
public class VQ_UIListViewCell : Selectable, IPointerClickHandler
{
    public enum State
    {
        Normal,
        Selected,
        Disable,
    }

    private const float DoubleClickSeconds = 0.2f;

    /// <summary>Each of these objects is active only in its state.</summary>
    [Authored]
    private SceneObject? m_NormalState = null;

    [Authored]
    private SceneObject? m_SelectedState = null;

    [Authored]
    private SceneObject? m_DisabledState = null;

    [Authored]
    private bool m_NeedSendStateToChild = true;

    [Authored]
    private bool m_UseInvalidState = true;

    /// <summary>Whether greying out applies to the whole cell, or only to its normal-state object.</summary>
    [Authored]
    private bool m_InvalidAffectChild = true;

    [Authored]
    private bool m_InvalidCanClick = false;

    /// <summary>The minimum time between clicks, in real-time seconds.</summary>
    [Authored]
    private float mPreventContinuousTime = 1f;

    [Authored]
    private bool mPreventContinuousClick = false;

    [Authored]
    private bool _isUseBtn = true;

    private VQ_ListViewBase? mGridView;
    private State mState;
    private bool mDirty = true;
    private int taskID = -1;
    private float lastClick = float.NegativeInfinity;

    /// <summary>The index of the item that a recycling list has bound to this cell.</summary>
    [NotAuthored]
    public int dataIndex { get; set; }

    /// <summary>The real time of the last accepted click.</summary>
    [NotAuthored]
    public float m_preventContinuousTimer { get; set; }

    /// <summary>Raised when a click is throttled.</summary>
    public VQ_UIButton.ButtonPointerEvent? onPreventContinuousClick { get; set; } = new();
    public VQ_UIButton.ButtonPointerEvent? onEndPreventContinuousClick { get; set; } = new();

    [NotAuthored]
    public State state
    {
        get => mState;
        set
        {
            mDirty |= mState != value;
            mState = value;
        }
    }

    public int GetState() => (int)mState;

    /// <summary>Clicks on buttons and toggles in the cell count as clicks on the cell.</summary>
    [NotAuthored]
    public bool isUseBtn
    {
        get => _isUseBtn;
        set
        {
            if (_isUseBtn == value)
                return;
            _isUseBtn = value;
            if (value)
                RegisterChildBtnPointerEvent();
            else
                UnregisterChildBtnPointerEvent();
        }
    }

    protected override void WhenStarted()
    {
        mGridView = ListAbove();
        mDirty = true;
        RegisterChildBtnPointerEvent();
        base.WhenStarted();
    }

    private VQ_ListViewBase? ListAbove()
    {
        SceneNode? above = Node;
        for (int i = 0; i < 3 && above != null; i++)
            above = above.Parent;
        return above == null ? null : above.GetComponent<VQ_ListViewBase>();
    }

    protected override void EachFrame() => ShowState();

    /// <summary>
    /// Applies a pending state change. Lists call it right after filling a cell, so that the new item is never drawn
    /// with the old state.
    /// </summary>
    internal void ShowState()
    {
        if (!mDirty || !IsActiveAndEnabled)
            return;
        mDirty = false;
        ReadOnlySpan<SceneObject?> looks = [m_NormalState, m_SelectedState, m_DisabledState];
        // Two states can share an object, so activate the current one last.
        foreach (SceneObject? look in looks)
            if (look != null && look != looks[(int)mState])
                look.SetActive(false);
        if (looks[(int)mState] is var shown && shown != null)
            shown.SetActive(true);
        if (m_NeedSendStateToChild)
            SendChildren();
    }

    public void SendChildren() => MultipleStates.Push(Owner, (int)mState);

    public virtual void OnPointerClick(PointerEventData eventData)
    {
        if (!Interactable || mGridView == null || !IsClickAccepted())
            return;
        PlayEvent();
        mGridView.OnCellClick(this, Owner);
        float now = Time.SinceStart;
        if (now - lastClick < DoubleClickSeconds)
            mGridView.OnDoubleClick(this, Owner);
        lastClick = now;
    }

    private bool IsClickAccepted()
    {
        if (!mPreventContinuousClick)
            return true;
        float now = Time.SinceStart;
        if (now < m_preventContinuousTimer + mPreventContinuousTime)
        {
            onPreventContinuousClick?.Invoke();
            return false;
        }
        m_preventContinuousTimer = now;
        if (onEndPreventContinuousClick is null)
            return true;
        VQ_Scheduler.RemoveTask(taskID);
        taskID = VQ_Scheduler.Timeout(EndRefusal, (int)(mPreventContinuousTime * 1000f));
        return true;
    }

    private void EndRefusal() => onEndPreventContinuousClick?.Invoke();

    protected override void WhenDestroyed()
    {
        VQ_Scheduler.RemoveTask(taskID);
        base.WhenDestroyed();
    }

    public void PlayEvent()
    {
        if (mGridView != null)
            ClickSound.PlayForCell(mGridView.EventSound);
    }

    /// <summary>Forwards clicks of the cell's controls to the list, and adds the press animation to buttons.</summary>
    public void RegisterChildBtnPointerEvent()
    {
        if (mGridView == null)
            return;
        foreach (VQ_RepeatButton button in GetComponentsInChildren<VQ_RepeatButton>(true))
            button.OnRespond?.AddListener(() => Report(button.Owner));
        foreach (VQ_UIButton button in GetComponentsInChildren<VQ_UIButton>(true))
        {
            button.OnButtonPointerDown?.AddListener(() => VQ_ButtonScale.Press(button));
            button.OnButtonPointerUp?.AddListener(() => VQ_ButtonScale.Release(button));
            button.OnClick.AddListener(() => SoundAndReport(button.Owner));
        }
        foreach (Toggle toggle in GetComponentsInChildren<Toggle>(true))
            toggle.OnValueChanged.AddListener(_ => WhenToggled(toggle.Owner));
    }

    private void SoundAndReport(SceneObject target)
    {
        PlayEvent();
        Report(target);
    }

    private void WhenToggled(SceneObject toggle)
    {
        PlayEvent();
        if (mGridView != null && !mGridView.IsCallingBack)
            Report(toggle);
    }

    private void Report(SceneObject target)
    {
        if (Interactable && _isUseBtn && mGridView != null)
            mGridView.OnCellClick(this, target);
    }

    /// <summary>Removes all click listeners from the cell's controls, including those added by other code.</summary>
    public void UnregisterChildBtnPointerEvent()
    {
        foreach (VQ_RepeatButton button in GetComponentsInChildren<VQ_RepeatButton>(true))
            button.OnRespond?.RemoveAllListeners();
        foreach (Button button in GetComponentsInChildren<Button>(true))
            button.OnClick.RemoveAllListeners();
        foreach (Toggle toggle in GetComponentsInChildren<Toggle>(true))
            toggle.OnValueChanged.RemoveAllListeners();
    }

    /// <summary>Greys out and disables the cell, or restores it.</summary>
    public void SetValid(bool state)
    {
        if (!m_UseInvalidState)
            return;
        SceneObject? root = m_InvalidAffectChild ? Owner : m_NormalState;
        if (root != null)
            GreyLook.Show(root, !state, graphic => m_InvalidAffectChild && graphic.Owner == m_SelectedState);
        Interactable = state || m_InvalidCanClick;
    }

    /// <summary>Sets the cell's height to the sum of the heights of its direct children, and returns it.</summary>
    public float CalculateHeight()
    {
        RectNode rect = RectNode!;
        float height = rect.Children.Sum(child => child is RectNode part ? part.Rect.Height : 0f);
        rect.SetSizeWithCurrentAnchors(RectNode.Axis.Vertical, height);
        if (GetComponent<LayoutElement>() is var element && element != null)
            element.PreferredHeight = height;
        return height;
    }

    public void SetCellViewSize(Vector2 size)
    {
        RectNode!.SetSizeWithCurrentAnchors(RectNode.Axis.Horizontal, size.X);
        RectNode.SetSizeWithCurrentAnchors(RectNode.Axis.Vertical, size.Y);
    }
}
