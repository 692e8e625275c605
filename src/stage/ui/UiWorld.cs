using Stage.UIEvents;

namespace Stage.UI;

/// <summary>
/// Manages all canvases of a host. It dispatches pointer events and rebuilds dirty elements once per frame.
/// </summary>
public sealed class UiWorld
{
    private readonly List<Canvas> canvases = [];
    private readonly List<CanvasDrawing> drawings = [];
    private readonly HashSet<ICanvasElement> isWaiting = new(ReferenceEqualityComparer.Instance);
    private List<ICanvasElement> waiting = [];
    private List<ICanvasElement>? spare;
    private Canvas[]? canvasSnapshot;
    private bool canvasesDirty;
    private bool orderDirty;
    private SceneMaterial? defaultMaterial;
    private bool lookedForMaterial;

    internal IReadOnlyList<Canvas> Canvases => canvases;
    internal readonly List<Raycaster> Raycasters = [];
    internal readonly List<EventSystem> EventSystems = [];
    internal readonly HashSet<Graphic> Fading = new(ReferenceEqualityComparer.Instance);
    internal readonly LayoutQueue Layouts = new();
    internal Canvas.WillRenderCallback? WillRender;

    /// <summary>The material of every graphic that has none of its own.</summary>
    public SceneMaterial? DefaultMaterial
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

    /// <summary>Call when a canvas was added or removed, or its render mode or sorting changed.</summary>
    internal void CanvasesChanged()
    {
        canvasSnapshot = null;
        canvasesDirty = orderDirty = true;
    }

    /// <summary>Call when graphics were added, removed or reordered, or their masks or group alpha changed.</summary>
    internal void OrderChanged() => orderDirty = true;

    internal void AllDirty(Canvas canvas)
    {
        foreach (Graphic graphic in canvas.GetComponentsInChildren<Graphic>())
            graphic.SetAllDirty();
    }

    internal int RenderOrderOf(Canvas canvas) => drawings.FindIndex(d => d.Canvas == canvas.SortingRoot);

    /// <summary>Queues an element to be rebuilt before the next draw.</summary>
    public void RegisterForRebuild(ICanvasElement element)
    {
        if (isWaiting.Add(element))
            waiting.Add(element);
    }

    internal void RunEvents()
    {
        EventSystem? system = EventSystem.Current;
        if (system != null)
            system.Guard(static component => ((EventSystem)component).Process());
    }

    internal void Rebuild()
    {
        Fading.RemoveWhere(static g => g == null || !g.StepFade(Time.Delta, Time.UnscaledDelta));
        UpdateNow();
        foreach (CanvasDrawing drawing in drawings)
            drawing.Update();
    }

    /// <summary>Positions the canvases, runs layouts, applies clipping and rebuilds dirty elements.</summary>
    internal void UpdateNow()
    {
        // A copy, because placing a canvas raises events whose handlers may add and remove canvases.
        foreach (Canvas canvas in canvasSnapshot ??= [.. canvases])
        {
            if (canvas == null || !canvas.IsRootCanvas)
                continue;
            if (canvas.GetComponent<CanvasScaler>() is var scaler && scaler != null && scaler.IsActive())
                scaler.Apply();
            canvas.Place();
        }
        Listeners.Raise(WillRender, static listener => listener());
        Layouts.Run();
        OrderAndClip();
        // A rebuild can dirty other elements: a new glyph can replace the atlas, and a text can create inline images.
        // Whatever is still dirty after a few passes waits for the next frame.
        for (int round = 0; round < 3 && waiting.Count > 0; round++)
        {
            RebuildWaiting();
            if (orderDirty)
                OrderAndClip();
        }
    }

    private void RebuildWaiting()
    {
        // The two lists swap roles. A rebuild that forces another update finds no spare list and makes a new one.
        List<ICanvasElement> due = waiting;
        waiting = spare ?? [];
        spare = null;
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
        due.Clear();
        spare = due;
    }

    private void OrderAndClip()
    {
        PutInOrder();
        for (int i = 0; i < drawings.Count; i++)
            drawings[i].Clip();
    }

    /// <summary>Returns the graphics of a canvas in draw order, excluding those of nested canvases.</summary>
    internal IEnumerable<Graphic> GraphicsOf(Canvas canvas)
    {
        PutInOrder();
        Canvas sorting = canvas.SortingRoot;
        return drawings.Find(d => d.Canvas == sorting)?.Graphics.Where(g => ReferenceEquals(g.Slot.Canvas, canvas))
            ?? [];
    }

    private void PutInOrder()
    {
        if (canvasesDirty)
            SortCanvases();
        if (!orderDirty)
            return;
        orderDirty = false;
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
        canvasesDirty = false;
        List<Graphics.UiDrawing> shown = StageHost.Current.Graphics.Canvases;
        foreach (CanvasDrawing old in drawings)
            shown.Remove(old.Drawing);
        List<CanvasDrawing> kept = [.. drawings];
        drawings.Clear();
        foreach (Canvas canvas in canvases)
            if (canvas.SortingRoot == canvas)
                drawings.Add(kept.Find(d => d.Canvas == canvas) ?? new CanvasDrawing(canvas));
        // The sort must be stable, and List.Sort is not.
        CanvasDrawing[] sorted = [.. drawings.OrderBy(d => d.Canvas.SortingLayer).ThenBy(d => d.Canvas.SortingOrder)];
        drawings.Clear();
        drawings.AddRange(sorted);
        foreach (CanvasDrawing drawing in drawings)
            shown.Add(drawing.Drawing);
    }
}
