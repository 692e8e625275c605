/// <summary>Scrolls a texture of the object's renderer, as for a stream. Snow stops it by disabling it.</summary>
public class ScrollingUVs : ScriptComponent
{
    public string TextureName = "_MainTex";

    /// <summary>In texture repeats per second.</summary>
    public Vector2 Speed = new(1f, 0f);

    protected override void EachFrame()
    {
        Renderer? renderer = GetComponent<Renderer>();
        SceneMaterial? material = renderer == null ? null : renderer.Material;
        if (material == null)
            return;
        Vector2 offset = material.GetTextureOffset(TextureName) + Speed * Time.Delta;
        material.SetTextureOffset(TextureName, new(Maths.Repeat(offset.X, 1f), Maths.Repeat(offset.Y, 1f)));
    }
}
