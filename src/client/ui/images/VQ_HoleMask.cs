using System.Collections;
using Stage.UI;
using Stage.UIEvents;
using Tweening;
using VQ.AB;
using VQ.Manager;

/// <summary>
/// The tutorial spotlight. It darkens the screen except for a hole at a position or over a control. A hole over a
/// control also gets an invisible marker, which lets scripts test whether a touch hit it.
/// </summary>
public class VQ_HoleMask : Image
{
    private const string ShaderName = "UI/Gorse/HoleMask";
    private const string MarkerName = "HoleHole";

    /// <summary>The parameters of a requested hole.</summary>
    private readonly record struct Hole(
        Vector2 Size,
        bool IsCircle,
        float Delay,
        bool IsAnimated,
        float Seconds,
        float Darkness,
        float Edge,
        float EdgeIntensity
    );

    public Shader? holdMaskShader;
    private SceneObject? holeGO;
    private RectNode? _canvasRT;
    private SceneMaterial? own;

    public RectNode? CanvasRT
    {
        get
        {
            if (_canvasRT != null)
                return _canvasRT;
            SceneObject? canvas =
                VQ_ViewManager.rootCanvas != null ? VQ_ViewManager.rootCanvas.Owner : SceneObject.Find("Canvas");
            return _canvasRT = canvas == null ? null : canvas.Node as RectNode;
        }
    }

    /// <summary>The marker, while the hole lies over a control.</summary>
    public RectNode? TargetHoleRT => holeGO == null ? null : holeGO.Node as RectNode;

    private Vector2 Size => RectNode!.Rect.Size;

    /// <summary>
    /// The mask's material, or null if its shader is missing. The shared default material must not be modified.
    /// </summary>
    private SceneMaterial? Dark => Material == DefaultMaterial ? null : Material;

    protected override void WhenCreated()
    {
        base.WhenCreated();
        Prepare();
    }

    protected override void WhenEnabled()
    {
        base.WhenEnabled();
        Prepare();
        if (holeGO != null)
            holeGO.SetActive(true);
    }

    // The marker lies on the root canvas, where it would go on catching touches.
    protected override void WhenDisabled()
    {
        base.WhenDisabled();
        if (holeGO != null)
            holeGO.SetActive(false);
    }

    /// <summary>
    /// Stretches the mask over its parent, and creates a material unless the template has assigned one.
    /// </summary>
    private void Prepare()
    {
        MakeMaterial();
        RectNode rect = RectNode!;
        rect.AnchorMin = Vector2.Zero;
        rect.AnchorMax = Vector2.One;
        rect.Pivot = new(0.5f, 0.5f);
        (rect.OffsetMin, rect.OffsetMax) = (Vector2.Zero, Vector2.Zero);
    }

    private void MakeMaterial()
    {
        if (Dark != null)
            return;
        if (holdMaskShader == null)
            holdMaskShader = Shader.Find(ShaderName);
        if (holdMaskShader == null)
            return;
        Material = own = new SceneMaterial(holdMaskShader);
        Clear();
    }

    private void Clear()
    {
        SceneMaterial? dark = Dark;
        if (dark == null)
            return;
        Tweens.Kill(dark);
        dark.SetVector("_PosAndSize", new(0f, 0f, Size.X, Size.Y));
        dark.SetColor("_Color", Color.Clear);
    }

    /// <summary>Stores the position relative to the centre in the UVs, where the shader expects it.</summary>
    protected override void OnPopulateMesh(UiMesh mesh)
    {
        Rect rect = GetPixelAdjustedRect();
        mesh.AddQuad(rect.Min, rect.Max, Color, rect.Min - rect.Center, rect.Max - rect.Center);
    }

    /// <param name="delay">Seconds of game time.</param>
    /// <param name="focusAnimSpeed">
    /// Seconds in which the hole shrinks from the whole screen and the rest grows dark.
    /// </param>
    /// <param name="alphaAnimSpeed">Not used.</param>
    public void SetHole(
        SceneObject target,
        Vector2 size,
        bool isCircle,
        float delay,
        bool useFocusAnim,
        float focusAnimSpeed,
        float targetAlpha,
        float alphaAnimSpeed,
        float edge,
        float edgeIntensity
    )
    {
        MakeMaterial();
        StartRoutine(
            ShowHole(
                target,
                Vector2.Zero,
                new(size, isCircle, delay, useFocusAnim, focusAnimSpeed, targetAlpha, edge, edgeIntensity)
            )
        );
    }

    /// <summary>
    /// Shows a hole at a position relative to the mask's centre. The screen stays clear during the delay.
    /// </summary>
    public void SetHole(
        Vector2 pos,
        Vector2 size,
        bool isCircle,
        float delay,
        bool useFocusAnim,
        float focusAnimSpeed,
        float targetAlpha,
        float alphaAnimSpeed,
        float edge,
        float edgeIntensity
    )
    {
        MakeMaterial();
        Clear();
        StartRoutine(
            ShowHole(
                null,
                pos,
                new(size, isCircle, delay, useFocusAnim, focusAnimSpeed, targetAlpha, edge, edgeIntensity)
            )
        );
    }

    private IEnumerator ShowHole(SceneObject? target, Vector2 position, Hole hole)
    {
        bool isOverTarget = target != null;
        yield return new WaitForSeconds(hole.Delay);
        if (isOverTarget && target == null)
            yield break; // its screen was closed meanwhile
        Vector2 size = hole.Size;
        bool isPlain = size.X > Size.X || size.Y > Size.Y || size == Vector2.Zero;
        SetShape(!isPlain && hole.IsCircle);
        SetEdge(isPlain ? 0f : hole.Edge);
        SetEdgeIntensity(isPlain ? 0f : hole.EdgeIntensity);
        if (target != null)
        {
            if (!PlaceMarker(target, size))
                yield break;
            position = TargetHoleRT!.AnchoredPosition;
        }
        if (size.X > Size.X)
            (size.X, position.X) = (Size.X, 0f);
        if (size.Y > Size.Y)
            (size.Y, position.Y) = (Size.Y, 0f);
        SetPosAlphaAndSize(position.X, position.Y, size.X, size.Y, hole.IsAnimated, hole.Seconds, hole.Darkness, 0f);
    }

    /// <summary>
    /// Places the marker over the target but parents it to the root canvas, so that it does not move or hide with the
    /// target.
    /// </summary>
    private bool PlaceMarker(SceneObject target, Vector2 size)
    {
        if (holeGO == null)
            holeGO = VQ_SceneObject_AB.CreateInstantiateLua(MarkerName);
        RectNode? marker = TargetHoleRT;
        if (marker == null)
            return false;
        marker.SetParent(target.Node);
        marker.AnchoredPosition = Vector2.Zero;
        marker.SizeDelta = size;
        marker.LocalScale = Vector3.One;
        marker.SetParent(CanvasRT);
        return true;
    }

    public void SetPosAlphaAndSize(
        float x,
        float y,
        float width,
        float height,
        bool useFocusAnim,
        float focusAnimSpeed,
        float targetAlpha,
        float alphaAnimSpeed
    )
    {
        SceneMaterial? dark = Dark;
        if (dark == null)
            return;
        Clear();
        Vector4 hole = new(x, y, width, height);
        if (useFocusAnim)
        {
            dark.TweenVector(hole, "_PosAndSize", focusAnimSpeed).SetEase(Ease.OutSine);
            dark.TweenFade(targetAlpha, focusAnimSpeed).SetEase(Ease.InCubic);
            return;
        }
        dark.SetColor("_Color", new(0f, 0f, 0f, targetAlpha));
        dark.SetVector("_PosAndSize", hole);
    }

    /// <summary>Returns whether the screen point hits the marker. The first hit removes the marker.</summary>
    public bool isPointedHole(Vector2 pos)
    {
        EventSystem? events = EventSystem.Current;
        if (holeGO == null || events == null)
            return false;
        List<RaycastResult> hits = [];
        events.RaycastAll(new PointerEventData(events) { Position = pos }, hits);
        if (!hits.Exists(hit => hit.Object == holeGO))
            return false;
        RemoveMarker();
        return true;
    }

    private void RemoveMarker()
    {
        VQ_SceneObject_AB.RemoveInstantiate(holeGO);
        DestroyNow(holeGO);
        holeGO = null;
    }

    public void ResetHole()
    {
        SetShape(false);
        Clear();
        RemoveMarker();
    }

    public void SetShape(bool isCircle) => Set("_isCircle", isCircle ? 1f : 0f);

    public void SetEdge(float edge) => Set("_Edge", edge);

    public void SetEdgeIntensity(float intensity) => Set("_Intensity", intensity);

    public void SetAlpha(float alpha) => Set("_Alpha", alpha);

    private void Set(string property, float value)
    {
        SceneMaterial? dark = Dark;
        if (dark != null)
            dark.SetFloat(property, value);
    }

    protected override void WhenDestroyed()
    {
        RemoveMarker();
        Destroy(own);
        base.WhenDestroyed();
    }
}
