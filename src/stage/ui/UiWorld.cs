using Stage.UIEvents;

namespace Stage.UI;

/// <summary>
/// All canvases of a host: delivers pointer events and rebuilds, once a frame, what was marked dirty.
/// </summary>
public sealed class UiWorld
{
    private readonly List<Canvas> canvases = [];
    private readonly List<CanvasDrawing> drawings = [];
    private readonly List<ICanvasElement> waiting = [];
    private readonly HashSet<ICanvasElement> isWaiting = new(ReferenceEqualityComparer.Instance);
    private bool canvasesAreOld;
    private bool orderIsOld;
    private SceneMaterial? defaultMaterial;
    private bool lookedForMaterial;

    internal readonly List<Raycaster> Raycasters = [];
    internal readonly List<EventSystem> EventSystems = [];
    internal readonly HashSet<Graphic> Fading = new(ReferenceEqualityComparer.Instance);
    internal readonly LayoutQueue Layouts = new();
    internal Canvas.WillRenderCallback? WillRender;

    internal SceneMaterial? DefaultMaterial
    {
        get
        {
            if (!lookedForMaterial)
            {
                lookedForMaterial = true;
                Shader? shader = Shader.Find("UI/Default");
                if (shader != null)
                    defaultMaterial = new SceneMaterial(shader) { Name = "Default UI Material" };
            }
            return defaultMaterial;
        }
    }

    internal void Join(Canvas canvas)
    {
        canvases.Add(canvas);
        CanvasesChanged();
    }

    internal void Leave(Canvas canvas)
    {
        canvases.Remove(canvas);
        CanvasesChanged();
    }

    /// <summary>Canvases came, went, or changed the way they show.</summary>
    internal void CanvasesChanged() => canvasesAreOld = orderIsOld = true;

    /// <summary>
    /// Graphics may have come or gone, or changed their order, their masks or the transparency of their groups.
    /// </summary>
    internal void OrderChanged() => orderIsOld = true;

    internal void AllDirty(Canvas canvas)
    {
        foreach (Graphic graphic in canvas.GetComponentsInChildren<Graphic>())
            graphic.SetAllDirty();
    }

    internal int RenderOrderOf(Canvas canvas) => drawings.FindIndex(d => d.Canvas == canvas.SortingRoot);

    /// <summary>Has an element rebuilt before the next drawing.</summary>
    public void RegisterForRebuild(ICanvasElement element)
    {
        if (isWaiting.Add(element))
            waiting.Add(element);
    }

    internal void RunEvents()
    {
        EventSystem? system = EventSystem.Current;
        if (system != null)
            DebugLog.Guard(system.Process);
    }

    internal void Rebuild()
    {
        Clock clock = StageHost.Current.Clock;
        Fading.RemoveWhere(g => g == null || !g.StepFade(clock.FrameDelta, clock.UnscaledDelta));
        UpdateNow();
        foreach (CanvasDrawing drawing in drawings)
            drawing.Update();
    }

    /// <summary>Places the canvases, lays out, cuts and builds what is dirty.</summary>
    internal void UpdateNow()
    {
        foreach (Canvas canvas in canvases.ToArray())
        {
            if (canvas == null || !canvas.IsRootCanvas)
                continue;
            if (canvas.GetComponent<CanvasScaler>() is var scaler && scaler != null && scaler.IsActive())
                scaler.Apply();
            canvas.Place();
        }
        foreach (Delegate listener in WillRender?.GetInvocationList() ?? [])
            DebugLog.Guard(() => ((Canvas.WillRenderCallback)listener)());
        Layouts.Run();
        OrderAndClip();
        // A new glyph may move all texts to another texture, and a text may bring pictures of its own. What is still
        // marked after a few rounds waits for the next frame.
        for (int round = 0; round < 3 && waiting.Count > 0; round++)
        {
            RebuildWaiting();
            if (orderIsOld)
                OrderAndClip();
        }
    }

    private void RebuildWaiting()
    {
        ICanvasElement[] due = [.. waiting];
        waiting.Clear();
        isWaiting.Clear();
        foreach (ICanvasElement element in due)
        {
            if (element is StageObject o && o == null)
                continue;
            try
            {
                element.Rebuild(RebuildStage.PreRender);
            }
            catch (Exception error)
            {
                DebugLog.Exception(error, element as StageObject);
            }
        }
    }

    private void OrderAndClip()
    {
        PutInOrder();
        for (int i = 0; i < drawings.Count; i++)
            drawings[i].Clip();
    }

    /// <summary>What a canvas draws itself, without canvases below it, the lowest first.</summary>
    internal IEnumerable<Graphic> GraphicsOf(Canvas canvas)
    {
        PutInOrder();
        Canvas sorting = canvas.SortingRoot;
        return drawings.Find(d => d.Canvas == sorting)?.Graphics.Where(g => ReferenceEquals(g.Slot.Canvas, canvas))
            ?? [];
    }

    private void PutInOrder()
    {
        if (canvasesAreOld)
            SortCanvases();
        if (!orderIsOld)
            return;
        orderIsOld = false;
        int depth = 0;
        foreach (CanvasDrawing drawing in drawings)
        {
            drawing.Collect();
            foreach (Graphic graphic in drawing.Graphics)
                graphic.Order = depth++;
        }
    }

    private void SortCanvases()
    {
        canvasesAreOld = false;
        List<Graphics.UiDrawing> shown = StageHost.Current.Graphics.Canvases;
        foreach (CanvasDrawing old in drawings)
            shown.Remove(old.Drawing);
        List<CanvasDrawing> kept = [.. drawings];
        drawings.Clear();
        foreach (Canvas canvas in canvases)
            if (canvas.SortingRoot == canvas)
                drawings.Add(kept.Find(d => d.Canvas == canvas) ?? new CanvasDrawing(canvas));
        // Sorting must not swap equals: List.Sort would.
        CanvasDrawing[] sorted = [.. drawings.OrderBy(d => d.Canvas.SortingLayer).ThenBy(d => d.Canvas.SortingOrder)];
        drawings.Clear();
        drawings.AddRange(sorted);
        foreach (CanvasDrawing drawing in drawings)
            shown.Add(drawing.Drawing);
    }
}
