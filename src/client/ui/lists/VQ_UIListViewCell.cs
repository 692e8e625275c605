using Stage.Events;
using Stage.UI;
using Stage.UIEvents;

namespace VQ.UI;

/// <summary>
/// The root of a list's cell: it shows one of three looks, and reports clicks on itself and on the controls in it to
/// the list, which it finds three objects up.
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

    /// <summary>Seen in the state of its name only.</summary>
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

    /// <summary>The grey look covers the whole cell, not only its normal state.</summary>
    [Authored]
    private bool m_InvalidAffectChild = true;

    [Authored]
    private bool m_InvalidCanClick = false;

    /// <summary>Seconds of real time after a click in which another is refused.</summary>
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

    /// <summary>The item that a recycling list shows here.</summary>
    [NotAuthored]
    public int dataIndex { get; set; }

    /// <summary>Real time of the last click that was let through.</summary>
    [NotAuthored]
    public float m_preventContinuousTimer { get; set; }

    /// <summary>A click came too soon after another.</summary>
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
    /// Shows a new state, now. Lists call it for a cell that they have just filled: its old look must not be seen with
    /// the new item.
    /// </summary>
    internal void ShowState()
    {
        if (!mDirty || !IsActiveAndEnabled)
            return;
        mDirty = false;
        ReadOnlySpan<SceneObject?> looks = [m_NormalState, m_SelectedState, m_DisabledState];
        // Two states may share an object, so the one to be seen comes last.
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
            ClickSound.OfCell(mGridView.EventSound);
    }

    /// <summary>Has the controls in the cell report to the list. Buttons also get their press scale.</summary>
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
            toggle.OnValueChanged.AddListener(_ => SoundAndReport(toggle.Owner));
    }

    private void SoundAndReport(SceneObject target)
    {
        PlayEvent();
        Report(target);
    }

    private void Report(SceneObject target)
    {
        if (Interactable && _isUseBtn && mGridView != null)
            mGridView.OnCellClick(this, target);
    }

    /// <summary>Takes every listener from the clicks of the controls in the cell, whoever put it there.</summary>
    public void UnregisterChildBtnPointerEvent()
    {
        foreach (VQ_RepeatButton button in GetComponentsInChildren<VQ_RepeatButton>(true))
            button.OnRespond?.RemoveAllListeners();
        foreach (Button button in GetComponentsInChildren<Button>(true))
            button.OnClick.RemoveAllListeners();
        foreach (Toggle toggle in GetComponentsInChildren<Toggle>(true))
            toggle.OnValueChanged.RemoveAllListeners();
    }

    /// <summary>Turns the cell grey and out of use, or back.</summary>
    public void SetValid(bool state)
    {
        if (!m_UseInvalidState)
            return;
        SceneObject? root = m_InvalidAffectChild ? Owner : m_NormalState;
        if (root != null)
        {
            SceneMaterial? look = state ? null : GreyLook.Material;
            foreach (Graphic graphic in root.GetComponentsInChildren<Graphic>())
                if (!m_InvalidAffectChild || graphic.Owner != m_SelectedState)
                    graphic.Material = look;
        }
        Interactable = state || m_InvalidCanClick;
    }

    /// <summary>Makes the cell as high as the objects directly in it are together.</summary>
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
