using Stage.UI;
using Stage.UIEvents;
using VQ.UI;

namespace VQ.Chat;

/// <summary>
/// A virtualized list of variable-size items, with pull-to-load at both ends. Callbacks supply each item's length and
/// fill the visible items. Visible items keep their screen position when others are added or removed. It needs a scroll
/// view on the same object.
/// </summary>
public class VQ_InfiniteScroll : ScriptComponent, IEndDragHandler
{
    public enum Direction
    {
        Top,
        Bottom,
        Left,
        Right,
    }

    public delegate int HeightItem(VQ_InfiniteScrollHelper? helper, int index);

    /// <summary>The overscroll distance from which releasing triggers a pull.</summary>
    private const float PullLength = 80f;

    private readonly List<int> lengths = [];
    private readonly Spans places;

    /// <summary>The objects in use, in the order of their items, which begin with <see cref="firstItem"/>.</summary>
    private readonly List<SceneObject> views = [];
    private readonly Stack<SceneObject> spareViews = [];
    private int firstItem;
    private ScrollView? scrollView;

    /// <summary>Fills the object of an item that comes into view.</summary>
    public Action<VQ_InfiniteScrollHelper?, int, SceneObject>? OnFill;

    /// <summary>Called when the list is pulled past an end and released.</summary>
    public Action<VQ_InfiniteScrollHelper?, Direction>? OnPull;

    /// <summary>Returns an item's height in a vertical list.</summary>
    public event HeightItem? OnHeight;

    /// <summary>Returns an item's width in a horizontal list.</summary>
    public event HeightItem? OnWidth;

    /// <summary>The template of the items' objects.</summary>
    public SceneObject? Prefab { get; set; }

    /// <summary>0: vertical; 1: horizontal.</summary>
    public int Type { get; set; }

    // The padding before the first item and after the last.
    public int TopPadding { get; set; }
    public int BottomPadding { get; set; }
    public int LeftPadding { get; set; }
    public int RightPadding { get; set; }
    public int ItemSpacing { get; set; }

    // The label texts during a pull, and once the pull is far enough to trigger.
    public string TopPullLabel { get; set; } = "Pull for more";
    public string TopReleaseLabel { get; set; } = "Release for more";
    public string BottomPullLabel { get; set; } = "Pull for more";
    public string BottomReleaseLabel { get; set; } = "Release for more";
    public string LeftPullLabel { get; set; } = "Pull for more";
    public string LeftReleaseLabel { get; set; } = "Release for more";
    public string RightPullLabel { get; set; } = "Pull for more";
    public string RightReleaseLabel { get; set; } = "Release for more";
    public Text? TopLabel { get; set; }
    public Text? BottomLabel { get; set; }
    public Text? LeftLabel { get; set; }
    public Text? RightLabel { get; set; }

    /// <summary>Whether pulling is enabled at this end.</summary>
    public bool IsPullTop { get; set; } = true;
    public bool IsPullBottom { get; set; } = true;
    public bool IsPullLeft { get; set; } = true;
    public bool IsPullRight { get; set; } = true;

    /// <summary>Passed to every callback.</summary>
    public VQ_InfiniteScrollHelper? Helper { get; set; }

    public VQ_InfiniteScroll() => places = new(item => lengths[item] + ItemSpacing);

    private bool IsHorizontal => Type == 1;
    private int StartPadding => IsHorizontal ? LeftPadding : TopPadding;
    private int EndPadding => IsHorizontal ? RightPadding : BottomPadding;
    private float ContentLength =>
        StartPadding + EndPadding + (lengths.Count == 0 ? 0f : places.Start(lengths.Count) - ItemSpacing);
    private RectNode.Axis Axis => IsHorizontal ? RectNode.Axis.Horizontal : RectNode.Axis.Vertical;

    private ScrollView? Scroll => scrollView != null ? scrollView : scrollView = GetComponent<ScrollView>();
    private RectNode? Content => Scroll == null ? null : Scroll.Content;

    private int Measure(int item) => Math.Max(0, (IsHorizontal ? OnWidth : OnHeight)?.Invoke(Helper, item) ?? 0);

    /// <summary>Resets the list to this many items and scrolls to the start.</summary>
    public void InitData(int count)
    {
        if (Content == null)
            return;
        ScrolledContent.Anchor(Content, IsHorizontal);
        Scroll!.StopMovement();
        MeasureAll(count);
        RecycleAll();
        ShowItemsInView();
    }

    private void MeasureAll(int count)
    {
        lengths.Clear();
        for (int i = 0; i < count; i++)
            lengths.Add(Measure(i));
        places.Invalidate(0);
        FitContent();
    }

    private void FitContent() => Content!.SetSizeWithCurrentAnchors(Axis, ContentLength);

    /// <summary>Updates the list after items were added at one end.</summary>
    /// <param name="count">The new total. The number of added items is derived from it.</param>
    /// <param name="newCount">Ignored.</param>
    /// <param name="direction">Top if the items were prepended; any other value means appended.</param>
    public void ApplyDataTo(int count, int newCount, Direction direction)
    {
        int added = count - lengths.Count;
        if (Content == null)
            return;
        if (added < 0)
        {
            InitData(count);
            return;
        }
        bool isBefore = direction == Direction.Top;
        int at = isBefore ? 0 : lengths.Count;
        for (int i = at; i < at + added; i++)
            lengths.Insert(i, Measure(i));
        places.Invalidate(at);
        FitContent();
        if (isBefore)
            Shift(added, places.Start(added));
        PlaceViews();
        UpdateVisible();
        ShowItemsInView();
    }

    /// <summary>Removes the item at this index.</summary>
    public void Recycle(int index)
    {
        if (Content == null || index < 0 || index >= lengths.Count)
            return;
        float length = lengths[index] + ItemSpacing;
        lengths.RemoveAt(index);
        places.Invalidate(index);
        FitContent();
        if (index < firstItem)
            Shift(-1, -length);
        else if (index < firstItem + views.Count)
            Hide(index - firstItem);
        PlaceViews();
        ShowItemsInView();
    }

    /// <summary>
    /// Adjusts indices and the scroll position after a change before the visible items, so that they do not move on
    /// screen.
    /// </summary>
    private void Shift(int items, float length)
    {
        if (views.Count == 0)
            return;
        firstItem += items;
        Scroll!.ShiftContent(IsHorizontal ? new(-length, 0f) : new(0f, length));
    }

    /// <summary>Returns all item objects to the pool.</summary>
    public void RecycleAll()
    {
        while (views.Count > 0)
            Hide(views.Count - 1);
    }

    private void Hide(int place)
    {
        SceneObject view = views[place];
        views.RemoveAt(place);
        view.SetActive(false);
        spareViews.Push(view);
    }

    /// <summary>Refills every visible item.</summary>
    public void UpdateVisible()
    {
        for (int i = 0; i < views.Count; i++)
            OnFill?.Invoke(Helper, firstItem + i, views[i]);
    }

    /// <summary>Measures all items again, then repositions and refills the visible ones.</summary>
    public void RefreshViews()
    {
        if (Content == null)
            return;
        MeasureAll(lengths.Count);
        PlaceViews();
        UpdateVisible();
        ShowItemsInView();
    }

    protected override void EachLateFrame()
    {
        if (Content == null)
            return;
        ShowItemsInView();
        ShowLabels();
    }

    private (float From, float To) InView() => ScrolledContent.InView(Content!, (RectNode)Node, IsHorizontal);

    private void ShowItemsInView()
    {
        // Show one item at a time, because the fill callback can modify the list.
        while (Prefab != null && NextToShow() is { } item)
            Show(item);
    }

    /// <summary>
    /// Recycles items that left the viewport, and returns the next visible item that needs an object, or null.
    /// </summary>
    private int? NextToShow()
    {
        (float from, float to) = InView();
        int first = Math.Max(0, places.At(from - StartPadding, lengths.Count));
        int last = places.At(to - StartPadding, lengths.Count);
        while (views.Count > 0 && firstItem < first)
        {
            Hide(0);
            firstItem++;
        }
        while (views.Count > 0 && firstItem + views.Count - 1 > last)
            Hide(views.Count - 1);
        if (views.Count == 0)
            firstItem = first;
        if (firstItem > first)
            return firstItem - 1;
        return firstItem + views.Count <= last ? firstItem + views.Count : null;
    }

    private void Show(int item)
    {
        if (!spareViews.TryPop(out SceneObject? view))
        {
            view = Manager.VQ_ViewManager.UIAddChild(Content!.Owner, Prefab)!;
            ScrolledContent.Anchor((RectNode)view.Node, IsHorizontal);
        }
        firstItem = Math.Min(firstItem, item);
        views.Insert(item - firstItem, view);
        Place(view, item);
        view.SetActive(true);
        OnFill?.Invoke(Helper, item, view);
    }

    private void PlaceViews()
    {
        for (int i = 0; i < views.Count; i++)
            Place(views[i], firstItem + i);
    }

    private void Place(SceneObject view, int item)
    {
        RectNode rect = (RectNode)view.Node;
        float start = StartPadding + places.Start(item);
        rect.SetSizeWithCurrentAnchors(Axis, lengths[item]);
        rect.AnchoredPosition = IsHorizontal
            ? new(start, rect.AnchoredPosition.Y)
            : new(rect.AnchoredPosition.X, -start);
    }

    /// <summary>Returns the overscroll distance at each end.</summary>
    private (float Start, float End) Pulled()
    {
        (float from, float to) = InView();
        return (-from, from - MathF.Max(0f, ContentLength - (to - from)));
    }

    private void ShowLabels()
    {
        (float start, float end) = Pulled();
        Show(TopLabel, !IsHorizontal && IsPullTop, start, TopPullLabel, TopReleaseLabel);
        Show(BottomLabel, !IsHorizontal && IsPullBottom, end, BottomPullLabel, BottomReleaseLabel);
        Show(LeftLabel, IsHorizontal && IsPullLeft, start, LeftPullLabel, LeftReleaseLabel);
        Show(RightLabel, IsHorizontal && IsPullRight, end, RightPullLabel, RightReleaseLabel);

        static void Show(Text? label, bool mayPull, float pulled, string pull, string release)
        {
            if (label == null)
                return;
            label.Owner.SetActive(mayPull && pulled > 1f);
            label.TextValue = pulled < PullLength ? pull : release;
        }
    }

    public void OnEndDrag(PointerEventData eventData) => OnDrop(eventData);

    /// <summary>Raises the pull callback if the list was pulled far enough when the drag ended.</summary>
    public void OnDrop(PointerEventData eventData)
    {
        if (Content == null)
            return;
        (float start, float end) = Pulled();
        if (start >= PullLength && (IsHorizontal ? IsPullLeft : IsPullTop))
            OnPull?.Invoke(Helper, IsHorizontal ? Direction.Left : Direction.Top);
        else if (end >= PullLength && (IsHorizontal ? IsPullRight : IsPullBottom))
            OnPull?.Invoke(Helper, IsHorizontal ? Direction.Right : Direction.Bottom);
    }
}
