using LuaRuntime;
using Stage.UIEvents;

namespace FaceShaping;

/// <summary>
/// Turns touches into edits of a face. A touch on the face picks an area from the mask, and dragging moves that area's
/// blend shapes. A drag that begins beside the face turns the model.
/// </summary>
public class InputHandle : ScriptComponent, IPointerDownHandler, IDragHandler, IPointerUpHandler
{
    public SceneObject? Role;
    public SkinnedRenderer? SkinM;

    /// <summary>If it is not set, the first one in the scene is used.</summary>
    public ShapeControl? control;
    private bool hitResult;
    private int _SelectedColor = -1;
    private LuaTable? _LuaTable;

    /// <summary>The blend shapes of each area key.</summary>
    [NotAuthored]
    public Dictionary<int, List<BlendIndex>> _DragBlendIndexDic { get; set; } = [];

    /// <summary>
    /// Called for each weight that a drag changes, with the attached table, shape, weight and direction.
    /// </summary>
    [NotAuthored]
    public LuaFunction? OnUpdateFourBarViewLua { get; set; }

    /// <summary>Takes an array of vectors: the area key in x, the blend shape in y and the direction in z.</summary>
    public void SetDragBlendIndexDic(LuaTable? table)
    {
        _DragBlendIndexDic.Clear();
        foreach (Vector3 entry in table?.ToArray<Vector3>() ?? [])
        {
            int key = (int)entry.X;
            if (!_DragBlendIndexDic.TryGetValue(key, out List<BlendIndex>? shapes))
                _DragBlendIndexDic[key] = shapes = [];
            shapes.Add(new(key, (int)entry.Y, (BlendDirection)(int)entry.Z));
        }
    }

    public void Attach(LuaTable? luaScript)
    {
        _LuaTable?.Dispose();
        _LuaTable = luaScript;
    }

    /// <summary>Gives the first shape the weight 0 and the second the value. A negative index is skipped.</summary>
    public void LuaDragBlendIndex(int index1, int index2, int value) =>
        FSInterface.SetSlider(SkinM, index1, index2, value);

    public Vector3 RGBToHSV(Color color)
    {
        Color.ToHsv(color, out float hue, out float saturation, out float value);
        return new(hue, saturation, value);
    }

    public Color HSVToRGB(Vector3 vec) => Color.FromHsv(vec.X, vec.Y, vec.Z);

    public Color GetColorByHtml(string? html) => Color.TryParseHtml(html, out Color color) ? color : Color.Black;

    public void OnPointerDown(PointerEventData eventData)
    {
        Camera? camera = CameraManager.MainCamera;
        RaycastHit hit = default;
        hitResult = camera != null && Physics.Raycast(camera.ScreenPointToRay(eventData.Position), out hit);
        if (!hitResult)
            return;
        DebugLog.Info("#debug hit : " + hit.Collider!.Name);
        if (Role == null || SkinM == null)
            return;
        if (control == null)
            control = FindOne<ShapeControl>();
        if (control == null)
            return;
        Texture2D? mask = control.MaskTexture;
        if (mask == null)
        {
            DebugLog.Error("mask 图为空");
            return;
        }
        Color area = mask.GetPixel((int)(hit.TextureCoord.X * mask.Width), (int)(hit.TextureCoord.Y * mask.Height));
        if (SkinM.SharedMaterial != null)
            SkinM.SharedMaterial.SetColor("_CurBlendShapeValue", area);
        _SelectedColor = (int)MathF.Round(area.R * 255f);
    }

    public void OnDrag(PointerEventData eventData)
    {
        if (!hitResult)
        {
            if (Role != null)
                Role.Node.LocalEulerAngles -= new Vector3(0f, eventData.Delta.X, 0f);
            return;
        }
        if (!_DragBlendIndexDic.TryGetValue(_SelectedColor, out List<BlendIndex>? shapes))
            return;
        // The script's callback may change the list or destroy the face.
        for (int i = 0; i < shapes.Count && SkinM != null; i++)
            Drag(SkinM, shapes[i], eventData.Delta);
    }

    public void OnPointerUp(PointerEventData eventData) { }

    private void Drag(SkinnedRenderer face, BlendIndex shape, Vector2 delta)
    {
        float weight = face.GetBlendShapeWeight(shape.index);
        float wanted = shape.direction switch
        {
            BlendDirection.XL => weight - delta.X,
            BlendDirection.XR => weight + delta.X,
            BlendDirection.YU => weight + delta.Y,
            BlendDirection.YD => weight - delta.Y,
            _ => 0f,
        };
        wanted = Maths.Clamp(wanted, 0f, 100f);
        if (MathF.Abs(weight - wanted) <= 0.01f)
            return;
        face.SetBlendShapeWeight(shape.index, wanted);
        if (OnUpdateFourBarViewLua is { IsAlive: true } callback)
            callback.Call(_LuaTable, shape.index, wanted, (int)shape.direction);
    }

    protected override void WhenDestroyed()
    {
        Attach(null);
        OnUpdateFourBarViewLua?.Dispose();
    }
}
