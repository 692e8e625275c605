/*
 * Creates a material from one of two shaders at start, hands it the textures and the speed, and
 * assigns it to the image; nothing here runs per frame.
 */
using Stage.UI;

/// <summary>Scrolls a texture across the image on the same object.</summary>
public class UVImage : ScriptComponent
{
    private SceneMaterial? material;

    public Texture? tex { get; set; }

    /// <summary>The glow mask, used if <see cref="UseIllumin"/> is set.</summary>
    public Texture? IlluminTex { get; set; }
    public float Power { get; set; } = 1f;
    public Vector2 speed { get; set; }
    public bool UseIllumin { get; set; }

    protected override void WhenStarted()
    {
        Image? img = GetComponent<Image>();
        Shader? shader = Shader.Find(UseIllumin ? "UI/Gorse/IllumineUVAnimation" : "UI/Gorse/UVAnimation");
        // If either is missing, the image keeps its material.
        if (img == null || shader == null)
            return;
        material = new(shader);
        if (UseIllumin)
        {
            material.SetTexture("_Illum", IlluminTex);
            material.SetFloat("_Power", Power);
        }
        material.SetTexture("_MainTex", tex);
        material.SetVector("_Speed", new(speed.X, speed.Y, 0f, 0f));
        img.Material = material;
    }

    /// <summary>
    /// The material was created for this component, so it is destroyed along with it.
    /// </summary>
    protected override void WhenDestroyed() => Destroy(material);
}
