/*
 * Collects the graphics of one canvas that lie under a pointer, and gives a hint when a press
 * lands on a control whose canvas has no raycaster. Raycast appends its hits to a list owned by
 * the caller, while the static ReportUnreachable searches only canvases without a raycaster. A
 * null EventCamera means overlay: distances are then 0, colliders do not block, and the canvas
 * supplies the sort priorities.
 */
using Stage.UIEvents;

namespace Stage.UI;

/// <summary>Finds the graphics of a canvas under a pointer.</summary>
[Requires(typeof(Canvas))]
public class GraphicRaycaster : Raycaster
{
    public enum BlockingKind
    {
        None = 0,
        TwoD = 1,
        ThreeD = 2,
        All = 3,
    }

    /// <summary>Graphics seen from behind are not hit.</summary>
    public bool IgnoreReversedGraphics { get; set; } = true;

    /// <summary>
    /// Which colliders block pointers on a canvas that a camera shows. The stage has no 2D colliders.
    /// </summary>
    public BlockingKind BlockingObjects { get; set; }
    /// <summary>
    /// Has every bit set by default, so no layer is left out. It is read only when BlockingObjects
    /// is ThreeD or All.
    /// </summary>
    public int BlockingMask { get; set; } = -1;

    private Canvas? Canvas => GetComponent<Canvas>();

    public override Camera? EventCamera => Canvas is var canvas && canvas != null ? canvas.EventCamera : null;

    /// <summary>
    /// Also true when there is no canvas at all, which is why both priorities below test the canvas
    /// again before they use it.
    /// </summary>
    private bool IsOverlay => EventCamera == null;
    public override int SortOrderPriority =>
        IsOverlay && Canvas is var canvas && canvas != null ? canvas.SortingRoot.SortingOrder : base.SortOrderPriority;
    public override int RenderOrderPriority =>
        IsOverlay && Canvas is var canvas && canvas != null ? canvas.RenderOrder : base.RenderOrderPriority;

    public override void Raycast(PointerEventData eventData, List<RaycastResult> into)
    {
        Canvas? canvas = Canvas;
        if (canvas == null || !canvas.IsActiveAndEnabled)
            return;
        Camera? camera = EventCamera;
        Vector2 at = eventData.Position;
        if (!canvas.PixelRect.Contains(at))
            return;
        Ray ray = RectNodeUtility.ScreenPointToRay(camera, at);
        float reach = camera == null ? float.PositiveInfinity : DistanceToBlocker(ray);
        // Remembers where this call's hits begin, because the list may already hold those of other
        // raycasters.
        int first = into.Count;
        foreach (Graphic graphic in StageHost.Current.Ui.GraphicsOf(canvas))
        {
            if (graphic == null || !graphic.RaycastTarget || graphic.Renderer.Cull || !graphic.IsActive())
                continue;
            if (!RectNodeUtility.RectangleContainsScreenPoint(graphic.RectNode!, at, camera, graphic.RaycastPadding))
                continue;
            if (IgnoreReversedGraphics && IsSeenFromBehind(graphic, ray))
                continue;
            if (!graphic.Raycast(at, camera))
                continue;
            // The result can be ignored: the containment test above has already intersected the
            // same ray with the same plane.
            RectNodeUtility.ScreenPointToWorldPoint(graphic.RectNode!, at, camera, out Vector3 world);
            float distance = camera == null ? 0f : Vector3.Distance(ray.Origin, world);
            // A graphic exactly as far away as the collider counts as blocked. For an overlay this
            // compares 0 with infinity, so it skips nothing.
            if (distance >= reach)
                continue;
            into.Add(
                new RaycastResult
                {
                    Object = graphic.Owner,
                    Module = this,
                    Distance = distance,
                    Depth = graphic.Depth,
                    ScreenPosition = at,
                    WorldPosition = world,
                    WorldNormal = -graphic.Node.Forward,
                    SortingLayer = canvas.SortingRoot.SortingLayer,
                    SortingOrder = canvas.SortingRoot.SortingOrder,
                }
            );
        }
        // Puts the graphic that GraphicsOf lists last at the front, and leaves the entries before
        // this call in place.
        into.Reverse(first, into.Count - first);
    }

    /// <summary>
    /// Tells the author about a control under a press that no raycaster finds, because its canvas has none. Such canvases
    /// are common for effects, which are meant to let touches through.
    /// </summary>
    internal static void ReportUnreachable(PointerEventData press)
    {
        UiWorld ui = StageHost.Current.Ui;
        Vector2 at = press.Position;
        SceneObject? hit = press.PointerCurrentRaycast.Object;
        // With -1, when nothing was hit or the hit object has no graphic, a graphic of depth 0 or
        // more still qualifies. Otherwise those of lower depth than the hit are passed over.
        int hitOrder = hit != null && hit.GetComponent<Graphic>() is var above && above != null ? above.Depth : -1;
        foreach (Canvas canvas in ui.Canvases)
        {
            if (canvas.GetComponent<Raycaster>() != null)
                continue;
            foreach (Graphic graphic in ui.GraphicsOf(canvas))
            {
                if (
                    graphic.Depth < hitOrder
                    || !graphic.RaycastTarget
                    || !RectNodeUtility.RectangleContainsScreenPoint(graphic.RectNode!, at, canvas.EventCamera)
                    || !graphic.Raycast(at, canvas.EventCamera)
                )
                    continue;
                SceneObject? control = Deliver.FindHandler<IPointerClickHandler>(graphic.Owner);
                // The handler may belong to a different canvas than the graphic, and then this
                // canvas is not the one to name.
                if (control == null || Canvas.Above(control.Node) != canvas)
                    continue;
                DebugLog.Hint(
                    $"{control.Name} takes no touches, because the Canvas of {canvas.Name} has no GraphicRaycaster."
                );
                return;
            }
        }
    }

    private float DistanceToBlocker(Ray ray) =>
        BlockingObjects is BlockingKind.ThreeD or BlockingKind.All
        && Physics.Raycast(ray, out RaycastHit hit, layerMask: BlockingMask)
            ? hit.Distance
            : float.PositiveInfinity;

    /// <summary>
    /// The sign of the dot product tells the side: a graphic facing along the ray gives 1, one
    /// turned by 180 degrees gives -1. Edge-on gives 0 and counts as behind.
    /// </summary>
    private static bool IsSeenFromBehind(Graphic graphic, Ray ray) =>
        Vector3.Dot(ray.Direction, graphic.Node.Rotation * Vector3.Forward) <= 0f;
}
