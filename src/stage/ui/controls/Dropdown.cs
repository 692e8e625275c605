/*
 * Keeps a selected index, shows that option in a caption, and runs the popup list that changes it.
 * Show clones the template, lets Fill make one entry per option, and puts a blocker behind the
 * list. A toggled entry calls Choose, which sets Value and then calls Hide. Hide removes the
 * blocker at once and fades the list, and Close destroys the list when the fade ends. The fields
 * list and blocker hold the state: both are null when closed and set when open, and only list is
 * set during the fade-out.
 */
using Stage.Events;
using Stage.UIEvents;
using Tweening;

namespace Stage.UI;

/// <summary>
/// Shows the selected option, and opens a list of all options when clicked. The list is cloned from a child template,
/// whose first toggle is the template for one entry.
/// </summary>
[Requires(typeof(RectNode))]
public class Dropdown : Selectable, IPointerClickHandler, ISubmitHandler, ICancelHandler
{
    public class ValueEvent : StageEvent<int>;

    [Serializable]
    public class OptionData
    {
        public OptionData() { }

        public OptionData(string text, Sprite? image = null) => (Text, Image) = (text, image);

        public OptionData(Sprite image) => Image = image;

        public string Text { get; set; } = "";
        public Sprite? Image { get; set; }
    }

    /// <summary>One entry of the open list.</summary>
    protected internal class DropdownItem : ScriptComponent, IPointerEnterHandler
    {
        public Text? Text { get; set; }
        public Image? Image { get; set; }
        public Toggle? Toggle { get; set; }
        public RectNode RectNode => (RectNode)Node;

        /// <summary>
        /// Hovering moves the selection to the entry, so the pointer and the navigation keys work
        /// on the same one.
        /// </summary>
        public virtual void OnPointerEnter(PointerEventData eventData)
        {
            if (eventData.EventSystem is var system && system != null)
                system.SetSelected(Owner);
        }
    }

    /// <summary>A sorting order higher than that of any game canvas.</summary>
    private const int ListOrder = 30000;

    private readonly List<DropdownItem> items = [];
    private List<OptionData> options = [];
    /// <summary>
    /// Set from Show until Close, so it outlasts the blocker by the fade-out. Show refuses to open
    /// a second list during that time.
    /// </summary>
    private SceneObject? list;
    /// <summary>
    /// Set only while the open list accepts a choice. Choose, Hide and EachFrame test it to tell an
    /// open list from one that is fading out.
    /// </summary>
    private SceneObject? blocker;
    private Tween? fading;
    private int value;

    /// <summary>The inactive child that is cloned to create the list.</summary>
    public RectNode? Template { get; set; }
    public Text? CaptionText { get; set; }
    public Image? CaptionImage { get; set; }

    /// <summary>The text and the image of an entry, inside the template.</summary>
    public Text? ItemText { get; set; }
    public Image? ItemImage { get; set; }
    public List<OptionData> Options
    {
        get => options;
        set
        {
            // The caller's list itself is kept, so later AddOptions and ClearOptions calls modify
            // it. Null becomes an empty list.
            options = value ?? [];
            RefreshShownValue();
        }
    }

    /// <summary>The index of the selected option. The event is raised only if the value changes.</summary>
    public int Value
    {
        get => value;
        set => Set(value, true);
    }

    /// <summary>The duration of the list's fade, in seconds.</summary>
    public float AlphaFadeSpeed { get; set; } = 0.15f;
    public ValueEvent OnValueChanged { get; set; } = new();
    public bool IsExpanded => list != null;

    public void SetValueWithoutNotify(int next) => Set(next, false);

    private void Set(int next, bool notify)
    {
        // Outside a scene the index is stored as given, and RefreshShownValue clamps it later.
        // Within a scene, 7 becomes 2 with three options. The inner Max turns the upper bound -1
        // of an empty list into 0, since Clamp throws if the maximum is below the minimum.
        if (IsInScene)
            next = Math.Clamp(next, 0, Math.Max(0, options.Count - 1));
        if (value == next)
            return;
        value = next;
        // The caption is updated before the event, so listeners see the new value and its text
        // together.
        RefreshShownValue();
        if (notify)
            OnValueChanged.Invoke(value);
    }

    public void AddOptions(List<OptionData> more)
    {
        options.AddRange(more);
        RefreshShownValue();
    }

    public void AddOptions(List<string> texts) => AddOptions(texts.ConvertAll(t => new OptionData(t)));

    public void AddOptions(List<Sprite> images) => AddOptions(images.ConvertAll(i => new OptionData(i)));

    public void ClearOptions()
    {
        options.Clear();
        // Set directly, so clearing the options raises no event even if the index changes.
        value = 0;
        RefreshShownValue();
    }

    /// <summary>Updates the caption. Call it after modifying the options.</summary>
    public void RefreshShownValue()
    {
        if (!IsInScene)
            return;
        // Without options the value stays, because code may be about to add them.
        if (options.Count > 0)
            value = Math.Clamp(value, 0, options.Count - 1);
        // An empty option stands in when there are none, which blanks the caption text and hides
        // its image.
        OptionData shown = options.Count > 0 ? options[value] : new();
        if (CaptionText != null)
            CaptionText.TextValue = shown.Text;
        if (CaptionImage == null)
            return;
        CaptionImage.Sprite = shown.Image;
        CaptionImage.Enabled = shown.Image != null;
    }

    protected override void WhenCreated()
    {
        if (CaptionImage != null)
            CaptionImage.Enabled = CaptionImage.Sprite != null;
        if (Template != null)
            Template.Owner.SetActive(false);
    }

    protected internal override void WhenStarted() => RefreshShownValue();

    protected override void WhenDisabled()
    {
        // A disabled control closes at once, without the fade that Hide would start.
        Close();
        base.WhenDisabled();
    }

    public virtual void OnPointerClick(PointerEventData eventData) => Show();

    public virtual void OnSubmit(BaseEventData eventData) => Show();

    public virtual void OnCancel(BaseEventData eventData) => Hide();

    protected internal override void EachFrame()
    {
        // The selection is on an entry of the open list, or wherever the player tapped last.
        if (
            blocker != null
            && Input.GetKeyDown(KeyCode.Escape)
            && EventSystem.Current is var system
            && system != null
            && system.SendNavigationEvents
        )
            Hide();
    }

    /// <summary>Opens the list.</summary>
    public void Show()
    {
        if (!IsActive() || !IsInteractable() || list != null || Template == null)
            return;
        Canvas? canvas = Canvas.Above(Node);
        if (canvas == null)
            return;
        Toggle? entry = Template.GetComponentInChildren<Toggle>(true);
        // Fill casts the parent of the entry to a rectangle and puts the copies there. A toggle on
        // the template itself would make the whole list its own entry.
        if (entry == null || entry.Node == Template || entry.Node.Parent is not Stage.RectNode)
        {
            DebugLog.Error($"{Name}: the template needs an object with a toggle below it, as the model of an entry.");
            return;
        }
        // The references are set on the template before it is cloned, because Fill finds the model
        // in the clone and reads them from the copies of it. Later openings reuse the component.
        DropdownItem model = Ensure<DropdownItem>(entry.Owner);
        model.Toggle = entry;
        model.Text = ItemText;
        model.Image = ItemImage;

        list = CreateDropdownList(Template.Owner);
        list.Name = "Dropdown List";
        list.Node.SetParent(Template.Parent, false);
        list.SetActive(true);
        Canvas own = Ensure<Canvas>(list);
        // Its own sorting order lifts the list above the blocker, which is one order lower on the
        // same layer.
        own.OverrideSorting = true;
        (own.SortingLayer, own.SortingOrder) = (canvas.SortingRoot.SortingLayer, ListOrder);
        Ensure<GraphicRaycaster>(list);
        Fill(list);
        // This must follow Fill, which gives the list its final height.
        KeepOnScreen((RectNode)list.Node, canvas.RootCanvas);
        Ensure<CanvasGroup>(list).Alpha = 0f;
        Fade(list, 1f);
        // Created last, because CreateBlocker reads the sorting layer from the list's canvas.
        // Until it is set, Choose ignores the toggles.
        blocker = CreateBlocker(canvas.RootCanvas);
    }

    private void Fill(SceneObject opened)
    {
        DropdownItem model = opened.GetComponentInChildren<DropdownItem>(true)!;
        RectNode content = (RectNode)model.Node.Parent!;
        model.Owner.SetActive(true);
        Rect contentRect = content.Rect;
        Rect entry = model.RectNode.Rect;
        Vector2 place = model.RectNode.LocalPosition;
        // These are the distances from the model's edges to the content's edges. In content 28
        // high, a model 20 high with margins of 4 gives below.Y = 4 and above.Y = -4. Three
        // entries then need 20 * 3 + 4 + 4 = 68, so the lower offset changes by 28 - 68 = -40.
        Vector2 below = entry.Min - contentRect.Min + place;
        Vector2 above = entry.Max - contentRect.Max + place;
        items.Clear();
        for (int i = 0; i < options.Count; i++)
        {
            DropdownItem item = CreateItem(model);
            item.Owner.SetActive(true);
            item.Owner.Name = $"Item {i}: {options[i].Text}";
            item.Node.SetParent(content, false);
            if (item.Text != null)
                item.Text.TextValue = options[i].Text;
            if (item.Image != null)
            {
                item.Image.Sprite = options[i].Image;
                item.Image.Enabled = options[i].Image != null;
            }
            if (item.Toggle != null)
            {
                item.Toggle.IsOn = i == value;
                // A copy for the listener. All closures share the loop variable, which equals the
                // option count once the loop ends. The listener is added after IsOn is set, so
                // this initial state chooses nothing.
                int chosen = i;
                item.Toggle.OnValueChanged.AddListener(_ => Choose(chosen));
                if (i == value)
                    item.Toggle.Select();
            }
            items.Add(item);
        }
        // The content grows downwards, wherever its pivot is.
        content.OffsetMin += new Vector2(0f, contentRect.Height - (entry.Height * items.Count + below.Y - above.Y));
        for (int i = 0; i < items.Count; i++)
        {
            // Entries are anchored to the bottom edge, so the first option gets the largest
            // offset. With three entries 20 high, a margin of 4 and a pivot of 0.5, the first is
            // at 4 + 40 + 10 = 54 and the last at 4 + 0 + 10 = 14.
            RectNode rect = items[i].RectNode;
            rect.AnchorMin = new(rect.AnchorMin.X, 0f);
            rect.AnchorMax = new(rect.AnchorMax.X, 0f);
            rect.AnchoredPosition = new(
                rect.AnchoredPosition.X,
                below.Y + entry.Height * (items.Count - 1 - i) + entry.Height * rect.Pivot.Y
            );
            rect.SizeDelta = new(rect.SizeDelta.X, entry.Height);
        }
        // Shrink the list if its entries do not fill it.
        RectNode whole = (RectNode)opened.Node;
        float spare = whole.Rect.Height - content.Rect.Height;
        if (spare > 0f)
            whole.SizeDelta -= new Vector2(0f, spare);
        // The model served only for measuring and copying. It is not in items and must not show as
        // an extra entry.
        model.Owner.SetActive(false);
        if (opened.GetComponentInChildren<ScrollView>() is var scroll && scroll != null)
            ShowChosen(scroll, content, entry.Height);
    }

    /// <summary>Scrolls the selected option to the middle of the view.</summary>
    private void ShowChosen(ScrollView scroll, RectNode content, float height)
    {
        RectNode view = scroll.Viewport != null ? scroll.Viewport : scroll.RectNode!;
        // Position 1 is the top. With ten entries 20 high and a view of 100, 100 units are hidden.
        // Option 5 has its middle at 110, so the result is 1 - (110 - 50) / 100 = 0.4. Option 0
        // would give a negative fraction, which is clamped to show the top.
        float hidden = content.Rect.Height - view.Rect.Height;
        if (hidden > 0f)
            scroll.VerticalNormalizedPosition =
                1f - Maths.Clamp01(((value + 0.5f) * height - view.Rect.Height * 0.5f) / hidden);
    }

    private static void KeepOnScreen(RectNode opened, Canvas root)
    {
        RectNode screen = (RectNode)root.Node;
        for (int axis = 0; axis < 2; axis++)
        {
            // Measured again for each axis in the space of the root canvas, because a flip on the
            // first axis can move the list.
            Rect at = Rects.Around(
                opened.Rect,
                opened.LocalToWorld * RectNodeUtility.PlaneInverse(screen.LocalToWorld)
            );
            if (at.Min[axis] < screen.Rect.Min[axis] || at.Max[axis] > screen.Rect.Max[axis])
                RectNodeUtility.FlipLayoutOnAxis(opened, axis, false, false);
        }
    }

    private void Choose(int index)
    {
        if (blocker == null)
            return; // the list is fading out
        // Listeners run while the list is still open. If one disables this control, Close has
        // already run and Hide does nothing. Choosing the current option raises no event but still
        // closes the list.
        Value = index;
        Hide();
    }

    /// <summary>Closes the list.</summary>
    public void Hide()
    {
        if (list == null || blocker == null)
            return;
        DestroyBlocker(blocker);
        // Cleared before the fade starts, so a second Hide returns early and entries can no longer
        // be chosen.
        blocker = null;
        Fade(list, 0f, Close);
        EventSystem? system = EventSystem.Current;
        if (system == null)
            return;
        // After a tap on an option, Return must not open the list again.
        bool tapped = system.IsSelectionTapped;
        // The selection returns from the entry to this control. The tapped flag is saved before
        // and restored after, so that selecting by code does not alter it.
        Select();
        system.IsSelectionTapped = tapped;
    }

    private void Close()
    {
        // Stops a fade that is still running, whose completion would call Close again later. Every
        // step below tolerates a list that is already closed.
        fading?.Kill();
        foreach (DropdownItem item in items)
            if (item != null)
                DestroyItem(item);
        items.Clear();
        if (list != null)
            DestroyDropdownList(list);
        list = null;
        if (blocker != null)
            DestroyBlocker(blocker);
        blocker = null;
    }

    private void Fade(SceneObject opened, float to, TweenCallback? then = null)
    {
        // Only one fade may run, or an opening and a closing fade would both drive the same alpha.
        fading?.Kill();
        fading = Ensure<CanvasGroup>(opened)
            .TweenFade(to, AlphaFadeSpeed)
            .SetEase(Ease.Linear)
            .SetUnscaled()
            .OnComplete(then);
    }

    private static T Ensure<T>(SceneObject owner)
        where T : Component => owner.TryGetComponent(out T? found) ? found : owner.AddComponent<T>();

    protected virtual SceneObject CreateDropdownList(SceneObject template) => Instantiate(template);

    protected virtual void DestroyDropdownList(SceneObject opened) => Destroy(opened);

    protected virtual DropdownItem CreateItem(DropdownItem model) => Instantiate(model);

    /// <summary>
    /// Empty because the entries are children of the list, which Close destroys right after this
    /// call.
    /// </summary>
    protected virtual void DestroyItem(DropdownItem item) { }

    /// <summary>Creates an invisible full-screen button behind the list, which closes the list when clicked.</summary>
    protected virtual SceneObject CreateBlocker(Canvas root)
    {
        SceneObject cover = new("Blocker", typeof(RectNode)) { Layer = root.Owner.Layer };
        RectNode rect = (RectNode)cover.Node;
        rect.SetParent(root.Node, false);
        rect.AnchorMin = Vector2.Zero;
        rect.AnchorMax = Vector2.One;
        rect.SizeDelta = Vector2.Zero;
        rect.AnchoredPosition = Vector2.Zero;
        Canvas canvas = cover.AddComponent<Canvas>();
        canvas.OverrideSorting = true;
        // Needs the list to exist with its canvas, so an override of CreateBlocker can rely on
        // both, but Show must keep that order.
        canvas.SortingLayer = list!.GetComponent<Canvas>()!.SortingLayer;
        canvas.SortingOrder = ListOrder - 1;
        cover.AddComponent<GraphicRaycaster>();
        // The transparent image gives the raycaster something to hit, so clicks outside the list
        // reach the button and call Hide.
        cover.AddComponent<Image>().Color = Color.Clear;
        cover.AddComponent<Button>().OnClick.AddListener(Hide);
        return cover;
    }

    protected virtual void DestroyBlocker(SceneObject cover) => Destroy(cover);
}
