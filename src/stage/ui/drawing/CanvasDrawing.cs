/*
 * Turns the graphics under one canvas into a shared vertex array, an index array and a batch list.
 * Collect walks the nodes and stores order, alpha and masks, Clip applies the rectangle masks, and
 * Update refreshes matrices, copies stale meshes and rebuilds slots or batches when their dirty
 * flags say so. The state of a graphic lives in the Slot it carries, through which these methods
 * communicate. Collect must run before the other two can see a change in the hierarchy. The dirty
 * flags are fields and stay set until the step that handles them has run.
 */
using System.Runtime.InteropServices;
using Stage.Graphics;

namespace Stage.UI;

/// <summary>
/// Synchronizes the vertex buffer and batches of one sorting canvas with its graphics. It copies only the meshes that
/// changed, and batches graphics that share a material and texture where the draw order allows.
/// </summary>
internal sealed class CanvasDrawing(Canvas canvas)
{
    /// <summary>
    /// A graphic in draw order. A mask's graphic appears a second time after its descendants, to clear its stencil bit.
    /// </summary>
    private readonly record struct Item(Graphic Graphic, bool ClearsMask);

    private readonly List<Item> order = [];
    private readonly List<Item> collected = [];
    private readonly List<Graphic> graphics = [];

    /// <summary>The rectangle masks, outermost first.</summary>
    private readonly List<RectMask> masks = [];

    /// <summary>Graphics whose mesh depends on their scale, which changed in the last frame.</summary>
    private readonly HashSet<Graphic> scaling = new(ReferenceEqualityComparer.Instance);
    private readonly BatchBuilder batches = new();
    private Matrix4x4 toWorld;
    private Matrix4x4 fromWorld;
    private PixelGrid grid;
    /// <summary>
    /// Set when the vertex ranges no longer fit, through a new draw order or a mesh that outgrew
    /// its capacity. Assigning slots also sets batchesDirty, since the indices contain slot
    /// positions.
    /// </summary>
    private bool slotsDirty = true;
    private bool batchesDirty = true;
    private bool clipsDirty;

    public Canvas Canvas => canvas;
    public UiDrawing Drawing { get; } = new();

    /// <summary>A graphic's range in the vertex buffer, and its state when it was last copied there.</summary>
    internal sealed class Slot
    {
        public Matrix4x4 ToCanvas;
        public Rect Bounds;
        public Rect BatchedBounds;
        public RectMask? Mask;
        public Canvas? Canvas;
        public CanvasDrawing? Drawing;
        public (int NodeVersion, int Version, Vector2 Size) ClippedAt;

        /// <summary>The graphic's scale relative to the root canvas.</summary>
        public float Scale = 1f;
        public float Alpha = 1f;
        public float CopiedAlpha;
        public int First;
        public int Capacity;
        public int NodeVersion = -1;
        public int Version = -1;
        public int BatchVersion = -1;
        /// <summary>
        /// Stays set while the graphic is hidden, as Copy is what clears it, so a move made while
        /// hidden is applied when it shows.
        /// </summary>
        public bool Moved;
        public bool Shown;
        public bool IsScaling;
    }

    /// <summary>Traverses the canvas to collect its graphics with their order, alpha and masks.</summary>
    public void Collect()
    {
        collected.Clear();
        masks.Clear();
        clipsDirty = true;
        Walk(canvas.Node, canvas, GroupAlphaAbove(), null);
        // Walk has already written alpha, mask and canvas to the slots, so an unchanged order
        // needs no new slots. Refresh notices a changed alpha by comparing it with CopiedAlpha.
        if (CollectionsMarshal.AsSpan(collected).SequenceEqual(CollectionsMarshal.AsSpan(order)))
            return;
        order.Clear();
        order.AddRange(collected);
        graphics.Clear();
        foreach (Item item in order)
            if (!item.ClearsMask)
                graphics.Add(item.Graphic);
        slotsDirty = true;
    }

    /// <summary>
    /// Starts at the parent because Walk handles the canvas's own group. Groups of 0.5 and 0.8
    /// above it give 0.4. One that ignores its parents still counts but ends the climb.
    /// </summary>
    private float GroupAlphaAbove()
    {
        float alpha = 1f;
        for (SceneNode? node = canvas.Node.Parent; node != null; node = node.Parent)
            if (node.Owner.GetComponent<CanvasGroup>() is { Enabled: true } group)
            {
                alpha *= group.Alpha;
                if (group.IgnoreParentGroups)
                    break;
            }
        return alpha;
    }

    private void Walk(SceneNode node, Canvas nearest, float alpha, RectMask? mask)
    {
        SceneObject o = node.Owner;
        if (!o.ActiveInHierarchy)
            return;
        int firstOwn = collected.Count;
        Mask? stencil = null;
        RectMask? below = mask;
        IReadOnlyList<Component> components = o.Components;
        for (int i = 0; i < components.Count; i++)
            switch (components[i])
            {
                // Components listed before the canvas may already have added graphics of this
                // node, so these are taken out again, and the children are not visited.
                case Canvas nested when !ReferenceEquals(nested, canvas) && (!nested.Enabled || nested.OverrideSorting):
                    collected.RemoveRange(firstOwn, collected.Count - firstOwn);
                    return;
                case Canvas nested:
                    nearest = nested;
                    break;
                case CanvasGroup { Enabled: true } group:
                    alpha = group.IgnoreParentGroups ? group.Alpha : alpha * group.Alpha;
                    break;
                case Graphic { Enabled: true } graphic:
                    collected.Add(new(graphic, false));
                    break;
                case Mask { Enabled: true } found:
                    stencil = found;
                    break;
                // Children get the new mask through below, while this node's own graphics keep the
                // one from above, so a mask does not clip its own node.
                case RectMask { Enabled: true } found:
                    (below, found.Outer) = (found, mask);
                    masks.Add(found);
                    break;
            }
        bool hasGraphic = collected.Count > firstOwn;
        // Runs after the components so that their order does not affect alpha or canvas, and
        // before the children so that the range from firstOwn holds just this node's graphics.
        for (int i = firstOwn; i < collected.Count; i++)
        {
            Graphic own = collected[i].Graphic;
            // A matrix stored for another canvas does not apply here, and version -1 makes
            // UpdateTransform compute it again.
            if (own.Slot.Drawing != this)
                (own.Slot.Drawing, own.Slot.NodeVersion) = (this, -1);
            own.Slot.Canvas = nearest;
            own.Slot.Alpha = alpha;
            own.Slot.Mask = own is MaskableGraphic { Maskable: true } ? mask : null;
        }
        for (int i = 0; i < node.ChildCount; i++)
            Walk(node.GetChild(i), nearest, alpha, below);
        if (hasGraphic && !ReferenceEquals(stencil, null) && collected[firstOwn].Graphic.IsPrimary)
            collected.Add(new(collected[firstOwn].Graphic, true));
    }

    /// <summary>The graphics in draw order.</summary>
    public IReadOnlyList<Graphic> Graphics => graphics;

    /// <summary>Updates the clip rectangles and culling of graphics under rectangle masks.</summary>
    public void Clip()
    {
        if (masks.Count == 0 && !clipsDirty)
            return;
        bool all = clipsDirty;
        // Cleared before listeners can run, so that a Collect they cause can set it again for the
        // next call.
        clipsDirty = false;
        UpdateCanvasMatrices();
        foreach (RectMask mask in masks)
            mask.Measure(fromWorld);
        // A listener of the cull event can cause the list to be rebuilt, so do not use an enumerator.
        for (int i = 0; i < graphics.Count; i++)
        {
            Graphic graphic = graphics[i];
            Slot slot = graphic.Slot;
            if (ReferenceEquals(slot.Mask, null))
            {
                if (all && graphic is MaskableGraphic free)
                    free.SetClip(null, default);
                continue;
            }
            var node = (RectNode)graphic.Node;
            var state = (node.FreshMatrixVersion(), graphic.Renderer.Version, node.Rect.Size);
            if (!all && !slot.Mask.HasMoved && state == slot.ClippedAt)
                continue;
            slot.ClippedAt = state;
            // SetClip gets bounds in canvas space, so ToCanvas must be current. A move found here
            // stays in Moved for the next Copy.
            UpdateTransform(graphic, slot);
            Rect own = graphic.Renderer.VertexCount > 0 ? Rects.Union(node.Rect, graphic.Renderer.Bounds) : node.Rect;
            var masked = (MaskableGraphic)graphic;
            masked.SetClip(masked.ClipWithin(slot.Mask.Opening), Rects.Around(own, slot.ToCanvas));
        }
    }

    private void UpdateCanvasMatrices()
    {
        if (canvas.Node.LocalToWorld == toWorld)
            return;
        toWorld = canvas.Node.LocalToWorld;
        fromWorld = RectNodeUtility.PlaneInverse(toWorld);
    }

    private void UpdateTransform(Graphic graphic, Slot slot)
    {
        int version = graphic.Node.FreshMatrixVersion();
        if (slot.NodeVersion == version)
            return;
        slot.NodeVersion = version;
        Matrix4x4 now = graphic.Node.LocalToWorld * fromWorld;
        // When a canvas follows its camera, every world matrix changes but the canvas-space matrices do not.
        if (Near(now, slot.ToCanvas))
            return;
        slot.ToCanvas = now;
        slot.Moved = true;
    }

    /// <summary>
    /// Row 3 holds the translation, which gets the looser limit. The stored matrix is kept when the
    /// test passes, so small steps add up: with moves of 0.002, the offsets 0.002 and 0.004 are
    /// skipped and 0.006 is taken.
    /// </summary>
    private static bool Near(in Matrix4x4 a, in Matrix4x4 b)
    {
        for (int row = 0; row < 4; row++)
        for (int column = 0; column < 3; column++)
            if (MathF.Abs(a[row, column] - b[row, column]) > (row == 3 ? 0.005f : 1e-5f))
                return false;
        return true;
    }

    /// <summary>Brings the drawing up to date.</summary>
    public void Update()
    {
        UpdateCanvasMatrices();
        Canvas root = canvas.RootCanvas;
        Drawing.Place = root.IsOverlay ? UiPlace.Overlay : UiPlace.Scene;
        Drawing.Camera = root.ShowsThroughCamera ? root.WorldCamera : null;
        Drawing.ToWorld = toWorld;
        Drawing.Layer = canvas.Owner.Layer;
        (Drawing.SortingLayer, Drawing.SortingOrder) = (canvas.SortingLayer, canvas.SortingOrder);

        PixelGrid now = PixelGrid.Of(canvas);
        bool gridMoved = !now.IsNear(grid);
        if (gridMoved)
            grid = now;
        // The first pass finds out whether the slots still fit and stops copying once they do not.
        // After AssignSlots the second pass copies the shown meshes, and it takes false because
        // the grid move is already in Moved.
        Refresh(gridMoved);
        if (slotsDirty)
        {
            AssignSlots();
            Refresh(false);
            Drawing.Changed();
        }
        if (batchesDirty)
            Batch();
        batchesDirty = false;
        scaling.RemoveWhere(HasSettled);
    }

    /// <summary>Copies the meshes that changed, unless the slots must be reallocated.</summary>
    private void Refresh(bool gridMoved)
    {
        foreach (Graphic graphic in CollectionsMarshal.AsSpan(graphics))
        {
            Slot slot = graphic.Slot;
            UiRenderer renderer = graphic.Renderer;
            UpdateTransform(graphic, slot);
            // Snapped positions depend on the grid, so such a graphic is copied again even if its
            // own matrix is unchanged.
            slot.Moved |= gridMoved && renderer.SnapsToPixels;
            slotsDirty |= renderer.VertexCount > slot.Capacity;
            bool shown = renderer is { Cull: false, IndexCount: > 0 } && slot.Alpha > 0f;
            batchesDirty |= renderer.BatchVersion != slot.BatchVersion || shown != slot.Shown;
            (slot.BatchVersion, slot.Shown) = (renderer.BatchVersion, shown);
            if (
                slotsDirty
                || !shown
                || !(slot.Moved || slot.Version != renderer.Version || slot.CopiedAlpha != slot.Alpha)
            )
                continue;
            Copy(graphic, slot);
            // Batches stay valid while the new bounds lie within the batched ones, since no new
            // overlap can arise. A graphic batched at 0 to 100 may shrink to 10 to 90, but a move
            // to 10 to 110 forces a rebuild.
            batchesDirty |= !Rects.Holds(slot.BatchedBounds, slot.Bounds);
        }
    }

    private void AssignSlots()
    {
        int count = 0;
        foreach (Graphic graphic in graphics)
        {
            Slot slot = graphic.Slot;
            // Hidden graphics get a range too, so showing one whose mesh still fits needs new
            // batches but no new slots. A snapping mesh of 100 vertices gets 100 + 25 + 16 = 141.
            int needed = graphic.Renderer.VertexCount;
            // Texts get spare capacity, so that a longer text does not force a reallocation of all slots.
            (slot.First, slot.Capacity) = (count, graphic.Renderer.SnapsToPixels ? needed + needed / 4 + 16 : needed);
            slot.Version = -1; // also what is hidden now must be copied before it shows again
            count += slot.Capacity;
        }
        if (Drawing.Vertices.Length < count)
            Drawing.Vertices = new UiVertex[count + count / 4];
        Drawing.VertexCount = count;
        (slotsDirty, batchesDirty) = (false, true);
    }

    private void Copy(Graphic graphic, Slot slot)
    {
        UiRenderer renderer = graphic.Renderer;
        Matrix4x4 to = slot.ToCanvas;
        if (renderer.SnapsToPixels)
            to = grid.Snap(to);
        if (renderer.DependsOnScale)
            WatchScale(graphic, slot);
        Color tint = renderer.Tint;
        tint.A *= slot.Alpha;
        bool tinted = tint != Color.White;
        Span<UiVertex> target = Drawing.Vertices.AsSpan(slot.First, renderer.VertexCount);
        // The renderer's own mesh stays in local space. Position and colour are changed in the
        // copy, so the next Copy starts from unaltered values.
        renderer.Vertices.AsSpan(0, renderer.VertexCount).CopyTo(target);
        foreach (ref UiVertex vertex in target)
        {
            vertex.Position = to.MultiplyPoint3x4(vertex.Position);
            if (tinted)
                vertex.Color = (Color)vertex.Color * tint;
        }
        Drawing.Changed(slot.First, renderer.VertexCount);
        slot.Bounds = Rects.Around(renderer.Bounds, to);
        slot.Version = renderer.Version;
        slot.CopiedAlpha = slot.Alpha;
        slot.Moved = false;
    }

    /// <summary>
    /// Such a mesh is built again only when the scale has settled, not on every frame of an animation.
    /// </summary>
    private void WatchScale(Graphic graphic, Slot slot)
    {
        float scale = grid.ScaleOf(slot.ToCanvas);
        if (MathF.Abs(scale - slot.Scale) < 1e-3f)
            return;
        (slot.Scale, slot.IsScaling) = (scale, true);
        scaling.Add(graphic);
    }

    /// <summary>
    /// Called for the tracked graphics at the end of Update, and clears the flag that WatchScale
    /// sets. If the scale changes in updates 1 and 2, both find the flag set, then update 3 finds
    /// it clear, calls WhenScaleSettled and drops the graphic. A destroyed graphic is dropped
    /// without the call.
    /// </summary>
    private static bool HasSettled(Graphic graphic)
    {
        Slot slot = graphic.Slot;
        bool settled = !slot.IsScaling;
        slot.IsScaling = false;
        if (settled && graphic != null)
            graphic.WhenScaleSettled(slot.Scale);
        return settled;
    }

    private void Batch()
    {
        batches.Begin();
        foreach (Item item in order)
        {
            Slot slot = item.Graphic.Slot;
            // Hidden graphics add no bounds, so they do not keep others from sharing a batch.
            // Refresh asks for new batches when one shows.
            if (!slot.Shown)
                continue;
            slot.BatchedBounds = slot.Bounds;
            UiRenderer renderer = item.Graphic.Renderer;
            SceneMaterial? material = renderer.Material;
            // The second entry draws the same vertices again with the mask's clearing material,
            // and is left out if there is none.
            if (item.ClearsMask)
            {
                if (item.Graphic.GetComponent<Mask>() is not { ClearingMaterial: { } clearing })
                    continue;
                material = clearing;
            }
            batches.Add(renderer, slot.First, slot.Bounds, material);
        }
        batches.Write(Drawing);
        Drawing.IndicesAreOld = true;
    }
}
