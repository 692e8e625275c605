using Stage.UI;
using Stage.UIEvents;

namespace VQ.UI;

/// <summary>
/// The base class of the two carousels. After a drag, the scroll view's content animates until the nearest child is
/// centred. The content needs a grid layout, whose cell size defines the spacing.
/// </summary>
public abstract class CentringCarousel : ScriptComponent, IDragHandler, IEndDragHandler
{
    /// <summary>The content snaps to its target once it is within this distance.</summary>
    private const float Near = 0.1f;

    /// <summary>The content position that centres each child.</summary>
    private protected readonly List<float> _childrenPos = [];
    private protected RectNode? _container;
    private protected GridLayout? grid;
    private float _targetPos;
    private float axisX;
    private bool _centering;

    /// <summary>
    /// The index that the drag has reached, its start index, and the number of whole cells between them.
    /// </summary>
    private double curIndex;
    private double startIndex;
    private double curDeltaIndex;

    /// <summary>Called with the child that will be centred, and its index.</summary>
    public Action<SceneObject, int>? OnChildCenter;

    /// <summary>Called with the index that a drag has reached.</summary>
    public Action<double>? OnDragChildCenter;

    /// <summary>The fraction of the remaining distance that the content moves per second.</summary>
    public float centerSpeed = 9f;
    public bool isVertical;

    /// <summary>If true, position 0 centres the first child instead of the whole row.</summary>
    public bool ignoreChildCount;

    /// <summary>Cells to leave free before the children.</summary>
    public int offestCell;

    private protected int Axis => isVertical ? 1 : 0;
    private protected float CellLength => grid!.CellSize[Axis];

    /// <summary>The distance from one child to the next.</summary>
    private protected abstract float Pitch { get; }

    /// <summary>Returns the number of children that can be centred.</summary>
    private protected abstract int CountPlaces();
    private protected abstract void SetPadding();

    private protected virtual float Rounded(float position) => position;

    protected override void WhenCreated() => Prepare();

    /// <summary>
    /// Finds the content. Returns false if there is none. Scripts also call carousels on pages that have not been shown
    /// yet, so this does not wait for the creation hook.
    /// </summary>
    private bool Prepare()
    {
        if (_container != null)
            return true;
        ScrollView? scrollView = GetComponent<ScrollView>();
        if (scrollView == null || scrollView.Content == null)
            return false;
        _container = scrollView.Content;
        grid = _container.GetComponent<GridLayout>();
        if (grid == null)
            return true;
        scrollView.Movement = ScrollView.MovementType.Unrestricted;
        scrollView.Inertia = false;
        InitChildPos();
        return true;
    }

    /// <summary>To be called after the children changed.</summary>
    public void ResetChildPos()
    {
        _childrenPos.Clear();
        if (Prepare())
            InitChildPos();
    }

    /// <summary>Computes the centring positions unless they are already cached.</summary>
    public void InitChildPos()
    {
        if (_childrenPos.Count > 0 || _container == null || grid == null || _container.ChildCount == 0)
            return;
        float place = ignoreChildCount ? 0f : CellLength * (_container.ChildCount - 1) / 2f;
        float step = isVertical ? Pitch : -Pitch;
        for (int left = CountPlaces(); left > 0; left--, place += step)
            _childrenPos.Add(place);
        SetPadding();
    }

    protected override void EachFrame()
    {
        if (!_centering || _container == null)
            return;
        float position = Maths.Lerp(_container.AnchoredPosition[Axis], _targetPos, centerSpeed * Time.Delta);
        _centering = MathF.Abs(position - _targetPos) >= Near;
        MoveTo(_centering ? position : _targetPos);
    }

    private protected void MoveTo(float position)
    {
        Vector2 at = _container!.AnchoredPosition;
        at[Axis] = Rounded(position);
        _container.AnchoredPosition = at;
    }

    public void OnEndDrag(PointerEventData eventData)
    {
        if (_container == null)
            return;
        _centering = true;
        _targetPos = FindClosestPos(_container.AnchoredPosition[Axis]);
    }

    /// <summary>Finds the nearest child, raises the callback for it, and returns its position.</summary>
    public float FindClosestPos(float currentPos)
    {
        InitChildPos();
        int nearest = 0;
        for (int i = 1; i < _childrenPos.Count; i++)
            if (MathF.Abs(_childrenPos[i] - currentPos) < MathF.Abs(_childrenPos[nearest] - currentPos))
                nearest = i;
        ChildHandle(nearest);
        Choose(nearest, _childrenPos.Count == 0 ? 0f : _childrenPos[nearest]);
        return Rounded(axisX);
    }

    private void Choose(int index, float place)
    {
        axisX = place;
        curIndex = startIndex = index;
        curDeltaIndex = 0;
    }

    public void ChildHandle(int childIndex)
    {
        if (childIndex >= 0 && childIndex < _childrenPos.Count && childIndex < _container!.ChildCount)
            OnChildCenter?.Invoke(_container.GetChild(childIndex).Owner, childIndex);
    }

    /// <summary>Animates to a child. With an index past the end, it animates to the previous target.</summary>
    public void SetCenterChild(int index)
    {
        if (index < 0 || !Prepare())
            return;
        _centering = true;
        Aim(index);
        ChildHandle(index);
    }

    /// <summary>Centres a child immediately, without raising the callback.</summary>
    public void ForceSetChild(int index)
    {
        if (index >= 0 && Prepare() && Aim(index))
            MoveTo(_targetPos);
    }

    private bool Aim(int index)
    {
        InitChildPos();
        if (index >= _childrenPos.Count)
            return false;
        Choose(index, _targetPos = _childrenPos[index]);
        return true;
    }

    public void OnDrag(PointerEventData eventData)
    {
        ReportDragIndex();
        _centering = false;
    }

    /// <summary>
    /// Reports the child that the drag has reached. Only horizontal movement counts, even in a vertical carousel.
    /// </summary>
    private void ReportDragIndex()
    {
        if (_container == null || grid == null)
            return;
        float way = _container.AnchoredPosition.X - axisX;
        double steps = Math.Round(Math.Abs(way / grid.CellSize.X));
        if (!(steps > 0) || steps == curDeltaIndex)
            return;
        curDeltaIndex = steps;
        curIndex = way <= 0f ? startIndex + steps : startIndex - steps;
        if (curIndex >= 0 && curIndex < _childrenPos.Count)
            OnDragChildCenter?.Invoke(curIndex);
    }
}
