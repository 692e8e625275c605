namespace Stage;

/// <summary>Drawing steps. The buffer that a frame hands out runs each call at once; one that code makes records them, and can be run
/// again each frame.</summary>
public abstract class CommandBuffer
{
    public static CommandBuffer Create(string name) => throw new NotImplementedException();

    public abstract void SetGlobalFloat(int id, float value);
    public abstract void SetGlobalVector(int id, Vector4 value);
    public abstract void SetGlobalMatrix(int id, Matrix4x4 value);
    public abstract void SetGlobalTexture(int id, Texture value);
    public abstract void EnableKeyword(string name);
    public abstract void DisableKeyword(string name);
    public abstract void SetRenderTarget(RenderTexture? target);
    public abstract void ClearRenderTarget(bool depth, bool color, Color background);
    public abstract void SetViewProjection(Matrix4x4 view, Matrix4x4 projection);
    public abstract void DrawMesh(Mesh mesh, Matrix4x4 matrix, SceneMaterial material, int subMesh = 0, int pass = 0, PropertyBlock? block = null);
    public abstract void DrawRenderer(Renderer renderer, SceneMaterial material, int subMesh = 0, int pass = 0);
    /// <summary>Draws the source over the whole target (none: the one that is bound).</summary>
    public abstract void Blit(Texture? source, RenderTexture? target, SceneMaterial? material = null, int pass = 0);
    /// <summary>Takes a target that shaders then find as a global texture of that name.</summary>
    public abstract RenderTexture GetTemporary(int id, int width, int height, int depthBits = 0, TextureFormat format = TextureFormat.Rgba8);
    public abstract void ReleaseTemporary(int id);
    public abstract void Clear();
}
