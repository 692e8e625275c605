using Stage.UI;
using Stage.UIEvents;
using VQ.UI;

namespace VQ.Chat;

/// <summary>
/// A list of items of different heights, or widths, that can be pulled past its ends for more. It asks for every item's
/// length, keeps objects only for the items in view, and has them filled. What is on the screen stays in place when
/// items come or go beside it. Its object carries the scroll view.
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

    /// <summary>Units beyond an end from which on letting go counts.</summary>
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

    /// <summary>The list was pulled past an end and let go.</summary>
    public Action<VQ_InfiniteScrollHelper?, Direction>? OnPull;

    /// <summary>Answers an item's length in a vertical list.</summary>
    public event HeightItem? OnHeight;

    /// <summary>The same in a horizontal one.</summary>
    public event HeightItem? OnWidth;

    /// <summary>The template of the items' objects.</summary>
    public SceneObject? Prefab { get; set; }

    /// <summary>0: vertical; 1: horizontal.</summary>
    public int Type { get; set; }

    // Before the first and behind the last item.
    public int TopPadding { get; set; }
    public int BottomPadding { get; set; }
    public int LeftPadding { get; set; }
    public int RightPadding { get; set; }
    public int ItemSpacing { get; set; }

    // What the label of an end says during a pull, and once letting go would count.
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

    /// <summary>Whether there may be more beyond an end.</summary>
    public bool IsPullTop { get; set; } = true;
    public bool IsPullBottom { get; set; } = true;
    public bool IsPullLeft { get; set; } = true;
    public bool IsPullRight { get; set; } = true;

    /// <summary>Goes along with every question and event.</summary>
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

    /// <summary>Begins anew with so many items, at the start of the list.</summary>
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
        places.Forget(0);
        FitContent();
    }

    private void FitContent() => Content!.SetSizeWithCurrentAnchors(Axis, ContentLength);

    /// <summary>Takes in items that were added at an end.</summary>
    /// <param name="count">All items there are now. How many are new follows from it.</param>
    /// <param name="newCount">Not relied on.</param>
    /// <param name="direction">Top: they came before the others. Anything else: behind them.</param>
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
        places.Forget(at);
        FitContent();
        if (isBefore)
            Shift(added, places.Start(added));
        PlaceViews();
        UpdateVisible();
        ShowItemsInView();
    }

    /// <summary>An item is gone.</summary>
    public void Recycle(int index)
    {
        if (Content == null || index < 0 || index >= lengths.Count)
            return;
        float length = lengths[index] + ItemSpacing;
        lengths.RemoveAt(index);
        places.Forget(index);
        FitContent();
        if (index < firstItem)
            Shift(-1, -length);
        else if (index < firstItem + views.Count)
            Hide(index - firstItem);
        PlaceViews();
        ShowItemsInView();
    }

    /// <summary>
    /// Items came or went before those in view: these have other numbers now, and stay where they are on the screen.
    /// </summary>
    private void Shift(int items, float length)
    {
        if (views.Count == 0)
            return;
        firstItem += items;
        Scroll!.ShiftContent(IsHorizontal ? new(-length, 0f) : new(0f, length));
    }

    /// <summary>Puts all objects away.</summary>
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

    /// <summary>Has every object in view filled again.</summary>
    public void UpdateVisible()
    {
        for (int i = 0; i < views.Count; i++)
            OnFill?.Invoke(Helper, firstItem + i, views[i]);
    }

    /// <summary>Asks for all lengths again, and has everything in view placed and filled by them.</summary>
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
        // One at a time: filling an object may change the items.
        while (Prefab != null && NextToShow() is { } item)
            Show(item);
    }

    /// <summary>
    /// Puts away what has left the view, and finds an item in view that lies next to those with objects.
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

    /// <summary>How far the content is drawn away from each end of the view.</summary>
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

    /// <summary>The finger lets go: a pull that is long enough asks for more.</summary>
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
