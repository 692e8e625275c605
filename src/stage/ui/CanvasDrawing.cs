/*
 * Turns the graphics below one canvas into one shared vertex array and the batches that draw it,
 * redoing as little as it can when something changes. Collect has to run first, because Clip and
 * Update walk the order it builds; it also writes the canvas, alpha and mask into each graphic's
 * slot. Clip hands mask rectangles to the graphics, and Update assigns vertex ranges, copies
 * changed vertices in canvas space and rebuilds the batches. The slots remember what was last
 * copied and batched, so that a later call can compare against it.
 */
using Stage.Graphics;

namespace Stage.UI;

/// <summary>Keeps what the renderer shows of one sorting canvas in step with its graphics: copies only the triangles that changed, and joins
/// graphics of the same material and texture into one draw wherever nothing lies between them.</summary>
internal sealed class CanvasDrawing(Canvas canvas)
{
    /// <summary>A graphic in the drawing order. A mask's graphic comes again after everything it cuts, to clear its mark.</summary>
    private readonly record struct Item(Graphic Graphic, bool ClearsMask);

    private readonly List<Item> order = [];
    /// <summary>
    /// Scratch list for Collect, compared with the order in use so that an unchanged walk keeps the
    /// slots.
    /// </summary>
    private readonly List<Item> collected = [];
    private readonly BatchBuilder batches = new();
    private Matrix4x4 toWorld, fromWorld;
    /// <summary>
    /// Old slots force new vertex ranges, a copy of what is shown and new batches; old batches
    /// force batching alone. Both start true, so the first Update builds everything.
    /// </summary>
    private bool slotsAreOld = true, batchesAreOld = true;

    public Canvas Canvas => canvas;
    public UiDrawing Drawing { get; } = new();

    /// <summary>Where a graphic's triangles lie in the drawing, and the state they were copied in.</summary>
    internal sealed class Slot
    {
        public Matrix4x4 ToCanvas;
        /// <summary>
        /// Both are in canvas space: Bounds as of the last copy, BatchedBounds as of the last
        /// batching.
        /// </summary>
        public Rect Bounds, BatchedBounds;
        public RectMask? Mask;
        public Canvas? Canvas;
        public float Alpha = 1f, CopiedAlpha;
        public int First, Capacity, NodeVersion = -1, Version = -1, BatchVersion = -1;
        public bool Moved, Shown;
    }

    /// <summary>Walks the canvas for its graphics, their order, transparency and masks.</summary>
    public void Collect()
    {
        collected.Clear();
        Walk(canvas.Node, canvas, GroupAlphaAbove(), null);
        // Alpha and mask are not compared, but Walk has already written them to the slots, so they
        // take effect despite the early return.
        if (System.Runtime.InteropServices.CollectionsMarshal.AsSpan(collected).SequenceEqual(System.Runtime.InteropServices.CollectionsMarshal.AsSpan(order))) return;
        order.Clear();
        order.AddRange(collected);
        slotsAreOld = true;
        int depth = 0;
        // Clearing items take no number: a mask graphic A with a child B is listed as A, B, A, and
        // gets A = 0, B = 1.
        foreach (Item item in order) if (!item.ClearsMask) item.Graphic.Order = depth++;
    }

    /// <summary>
    /// Starts at the parent, because Walk applies a group on the canvas's own node. Groups
    /// multiply, so 0.5 inside 0.8 gives 0.4, and a group that ignores its parents still counts
    /// itself before the climb ends.
    /// </summary>
    private float GroupAlphaAbove()
    {
        float alpha = 1f;
        for (SceneNode? node = canvas.Node.Parent; node != null; node = node.Parent)
            if (node.Owner.GetComponent<CanvasGroup>() is { Enabled: true } group)
            {
                alpha *= group.Alpha;
                if (group.IgnoreParentGroups) break;
            }
        return alpha;
    }

    private void Walk(SceneNode node, Canvas nearest, float alpha, RectMask? mask)
    {
        SceneObject o = node.Owner;
        if (!o.ActiveInHierarchy) return;
        Graphic? own = null;
        Mask? stencil = null;
        RectMask? below = mask;
        IReadOnlyList<Component> components = o.Components;
        for (int i = 0; i < components.Count; i++)
            switch (components[i])
            {
                // Returning here drops the node with its whole subtree, even a graphic already
                // found on it, since items are added after the loop.
                case Canvas nested when !ReferenceEquals(nested, canvas) && (!nested.Enabled || nested.OverrideSorting): return;
                case Canvas nested: nearest = nested; break;
                case CanvasGroup { Enabled: true } group: alpha = group.IgnoreParentGroups ? group.Alpha : alpha * group.Alpha; break;
                case Graphic { Enabled: true } graphic: own = graphic; break;
                case Mask { Enabled: true } found: stencil = found; break;
                // The new mask cuts the children, while a graphic on the same node still gets the
                // inherited one. Outer links the masks into a chain from inner to outer.
                case RectMask { Enabled: true } found: below = found; found.Outer = mask; break;
            }
        if (!ReferenceEquals(own, null))
        {
            own.Slot.Canvas = nearest;
            own.Slot.Alpha = alpha;
            own.Slot.Mask = own is MaskableGraphic { Maskable: true } ? mask : null;
            collected.Add(new(own, false));
        }
        for (int i = 0; i < node.ChildCount; i++) Walk(node.GetChild(i), nearest, alpha, below);
        if (!ReferenceEquals(own, null) && !ReferenceEquals(stencil, null)) collected.Add(new(own, true));
    }

    /// <summary>In drawing order.</summary>
    public IEnumerable<Graphic> Graphics => order.Where(i => !i.ClearsMask).Select(i => i.Graphic);

    /// <summary>Finds what moved, and cuts what lies below rectangle masks.</summary>
    public void Clip()
    {
        FollowCanvas();
        foreach (Item item in order)
        {
            if (item.ClearsMask || item.Graphic is not MaskableGraphic graphic || graphic == null) continue;
            Slot slot = graphic.Slot;
            if (ReferenceEquals(slot.Mask, null)) { graphic.SetClip(null, default); continue; }
            Follow(graphic, slot);
            // The mesh can reach beyond the node's rectangle, so the union of both is passed, in
            // the same canvas space as the mask.
            graphic.SetClip(slot.Mask.RectIn(canvas, fromWorld), Around(Union(graphic.RectNode!.Rect, graphic.Renderer.Bounds), slot.ToCanvas));
        }
    }

    private void FollowCanvas()
    {
        if (canvas.Node.LocalToWorld == toWorld) return;
        toWorld = canvas.Node.LocalToWorld;
        fromWorld = RectNodeUtility.PlaneInverse(toWorld);
    }

    /// <summary>
    /// Compares with the matrix last stored, not with that of the previous call, so slow drift adds
    /// up until it exceeds the tolerance and sets Moved.
    /// </summary>
    private void Follow(Graphic graphic, Slot slot)
    {
        int version = graphic.Node.FreshMatrixVersion();
        if (slot.NodeVersion == version) return;
        slot.NodeVersion = version;
        Matrix4x4 now = graphic.Node.LocalToWorld * fromWorld;
        // A canvas that follows its camera moves all its graphics; seen from the canvas they stand still.
        if (Near(now, slot.ToCanvas)) return;
        slot.ToCanvas = now;
        slot.Moved = true;
    }

    private static bool Near(in Matrix4x4 a, in Matrix4x4 b)
    {
        // Row 3 holds the translation and has the looser limit. The limits agree about 500 units
        // from the pivot, where an error of 1e-5 in scale shifts a point by 0.005.
        for (int row = 0; row < 4; row++)
            for (int column = 0; column < 3; column++)
                if (MathF.Abs(a[row, column] - b[row, column]) > (row == 3 ? 0.005f : 1e-5f)) return false;
        return true;
    }

    /// <summary>Brings the drawing up to date.</summary>
    public void Update()
    {
        FollowCanvas();
        Canvas root = canvas.RootCanvas;
        Drawing.Place = root.RenderMode == CanvasRenderMode.World || root.ShowsThroughCamera ? UiPlace.Scene : UiPlace.Overlay;
        Drawing.Camera = root.ShowsThroughCamera ? root.WorldCamera : null;
        Drawing.ToWorld = toWorld;
        Drawing.Layer = canvas.Owner.Layer;
        (Drawing.SortingLayer, Drawing.SortingOrder) = (canvas.SortingLayer, canvas.SortingOrder);

        foreach (Item item in order)
        {
            if (item.ClearsMask) continue;
            Slot slot = item.Graphic.Slot;
            UiRenderer renderer = item.Graphic.Renderer;
            Follow(item.Graphic, slot);
            slotsAreOld |= renderer.VertexCount > slot.Capacity;
            bool shown = renderer is { Cull: false, IndexCount: > 0 } && slot.Alpha > 0f;
            batchesAreOld |= renderer.BatchVersion != slot.BatchVersion || shown != slot.Shown;
            (slot.BatchVersion, slot.Shown) = (renderer.BatchVersion, shown);
        }
        // Has to come before the copying, which writes at slot.First.
        if (slotsAreOld) AssignSlots();
        foreach (Item item in order)
        {
            Slot slot = item.Graphic.Slot;
            UiRenderer renderer = item.Graphic.Renderer;
            if (item.ClearsMask || !slot.Shown || !(slotsAreOld || slot.Moved || slot.Version != renderer.Version || slot.CopiedAlpha != slot.Alpha)) continue;
            Copy(renderer, slot);
            // Marks just this range; after new slots the whole drawing is marked below instead.
            if (!slotsAreOld) Drawing.Changed(slot.First, renderer.VertexCount);
            // A graphic that stays inside the bounds it was batched with cannot newly overlap
            // another, so the batches stand. Batched at 0 to 100, it may shrink to 50, but growing
            // to 120 rebuilds them.
            batchesAreOld |= !Holds(slot.BatchedBounds, slot.Bounds);
        }
        if (slotsAreOld || batchesAreOld) Batch();
        if (slotsAreOld) Drawing.Changed();
        slotsAreOld = batchesAreOld = false;
    }

    /// <summary>
    /// Lays the slots end to end in drawing order, hidden graphics included. With 16 vertices a
    /// slot holds exactly 16; with 100 it holds 100 + 25 + 16 = 141, so growth up to 141 moves
    /// nothing.
    /// </summary>
    private void AssignSlots()
    {
        int count = 0;
        foreach (Item item in order)
        {
            if (item.ClearsMask) continue;
            Slot slot = item.Graphic.Slot;
            int needed = item.Graphic.Renderer.VertexCount;
            slot.First = count;
            // Texts get room to grow, so that a longer one does not move everything behind it.
            slot.Capacity = needed <= 16 ? needed : needed + needed / 4 + 16;
            count += slot.Capacity;
        }
        // The old contents need not be carried over, because old slots make Update copy the shown
        // graphics again.
        if (Drawing.Vertices.Length < count) Drawing.Vertices = new UiVertex[count + count / 4];
        Drawing.VertexCount = count;
    }

    /// <summary>
    /// The vertex count must fit the slot's capacity, or the copy would run into the next slot. The
    /// renderer's own vertices stay in local space and untinted.
    /// </summary>
    private void Copy(UiRenderer renderer, Slot slot)
    {
        Matrix4x4 to = slot.ToCanvas;
        Color tint = renderer.Tint;
        tint.A *= slot.Alpha;
        bool tinted = tint != Color.White;
        Span<UiVertex> target = Drawing.Vertices.AsSpan(slot.First, renderer.VertexCount);
        renderer.Vertices.AsSpan(0, renderer.VertexCount).CopyTo(target);
        foreach (ref UiVertex vertex in target)
        {
            vertex.Position = to.MultiplyPoint3x4(vertex.Position);
            if (tinted) vertex.Color = (Color)vertex.Color * tint;
        }
        slot.Bounds = Around(renderer.Bounds, to);
        (slot.Version, slot.CopiedAlpha, slot.Moved) = (renderer.Version, slot.Alpha, false);
    }

    private void Batch()
    {
        batches.Begin();
        foreach (Item item in order)
        {
            // A clearing item shares the slot of its mask's graphic, so the same triangles are
            // drawn a second time with another material.
            Slot slot = item.Graphic.Slot;
            if (!slot.Shown) continue;
            slot.BatchedBounds = slot.Bounds;
            UiRenderer renderer = item.Graphic.Renderer;
            SceneMaterial? material = renderer.Material;
            if (item.ClearsMask)
            {
                if (item.Graphic.GetComponent<Mask>() is not { ClearingMaterial: { } clearing }) continue;
                material = clearing;
            }
            batches.Add(renderer, slot.First, slot.Bounds, material);
        }
        batches.Write(Drawing);
        Drawing.IndicesAreOld = true;
    }

    private static Rect Union(Rect a, Rect b) =>
        b.Width == 0f && b.Height == 0f ? a : Rect.MinMax(MathF.Min(a.X, b.X), MathF.Min(a.Y, b.Y), MathF.Max(a.XMax, b.XMax), MathF.Max(a.YMax, b.YMax));

    private static bool Holds(Rect outer, Rect inner) => inner.X >= outer.X && inner.Y >= outer.Y && inner.XMax <= outer.XMax && inner.YMax <= outer.YMax;

    /// <summary>
    /// Takes the extremes of all four corners, because under rotation any of them can be outermost:
    /// a 2 by 2 square turned by 45 degrees needs about 2.83 by 2.83.
    /// </summary>
    internal static Rect Around(Rect rect, in Matrix4x4 by)
    {
        Vector2 a = by.MultiplyPoint3x4(rect.Min), b = by.MultiplyPoint3x4(new(rect.X, rect.YMax, 0)), c = by.MultiplyPoint3x4(rect.Max), d = by.MultiplyPoint3x4(new(rect.XMax, rect.Y, 0));
        Vector2 min = Vector2.Min(Vector2.Min(a, b), Vector2.Min(c, d)), max = Vector2.Max(Vector2.Max(a, b), Vector2.Max(c, d));
        return Rect.MinMax(min.X, min.Y, max.X, max.Y);
    }
}
