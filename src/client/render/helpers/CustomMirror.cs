/// <summary>
/// The settings of a mirror. The quality tiers switch the component on and off; it draws no reflection itself.
/// </summary>
public class CustomMirror : ScriptComponent
{
    public Renderer? render;
    public CameraClear ClearFlag = CameraClear.Nothing;
    public bool m_DisablePixelLights = true;
    public int m_TextureSize = 256;
    public float m_ClipPlaneOffset = 0.07f;
    public bool m_IsFlatMirror = true;
    public int m_ReflectLayers = -1;
}
