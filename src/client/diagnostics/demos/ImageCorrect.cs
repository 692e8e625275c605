namespace FaceShaping;

/// <summary>The settings of the face-shaping tool that corrects textures. The client does nothing with them.</summary>
public class ImageCorrect : ScriptComponent
{
    public float MaxValue = 0.0098f;
    public List<Texture2D?> TextureList = [];
}
