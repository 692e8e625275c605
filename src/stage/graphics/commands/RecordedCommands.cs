namespace Stage.Graphics;

/// <summary>A command buffer that records calls and replays them on another buffer.</summary>
internal sealed class RecordedCommands : CommandBuffer
{
    private readonly List<Action<CommandBuffer>> steps = [];

    public void Play(CommandBuffer on)
    {
        for (int i = 0; i < steps.Count; i++)
            steps[i](on);
    }

    public override void SetGlobalFloat(int id, float value) => steps.Add(on => on.SetGlobalFloat(id, value));

    public override void SetGlobalVector(int id, Vector4 value) => steps.Add(on => on.SetGlobalVector(id, value));

    public override void SetGlobalMatrix(int id, Matrix4x4 value) => steps.Add(on => on.SetGlobalMatrix(id, value));

    public override void SetGlobalTexture(int id, TargetId value) => steps.Add(on => on.SetGlobalTexture(id, value));

    public override void EnableKeyword(string name) => steps.Add(on => on.EnableKeyword(name));

    public override void DisableKeyword(string name) => steps.Add(on => on.DisableKeyword(name));

    public override void SetRenderTarget(TargetId target, TargetId second = default, TargetId depth = default) =>
        steps.Add(on => on.SetRenderTarget(target, second, depth));

    public override void SetViewport(Rect pixels) => steps.Add(on => on.SetViewport(pixels));

    public override void ClearRenderTarget(bool depth, bool color, Color background) =>
        steps.Add(on => on.ClearRenderTarget(depth, color, background));

    public override void SetViewProjection(Matrix4x4 view, Matrix4x4 projection) =>
        steps.Add(on => on.SetViewProjection(view, projection));

    public override void DrawRenderer(Renderer renderer, SceneMaterial material, int subMesh = 0, int pass = 0) =>
        steps.Add(on => on.DrawRenderer(renderer, material, subMesh, pass));

    public override void Blit(TargetId source, TargetId target, SceneMaterial? material = null, int pass = 0) =>
        steps.Add(on => on.Blit(source, target, material, pass));

    public override void ReleaseTemporary(int id) => steps.Add(on => on.ReleaseTemporary(id));

    public override void BeginSample(string name) => steps.Add(on => on.BeginSample(name));

    public override void EndSample(string name) => steps.Add(on => on.EndSample(name));

    public override void Clear() => steps.Clear();

    public override void DrawMesh(
        Mesh mesh,
        Matrix4x4 matrix,
        SceneMaterial material,
        int subMesh = 0,
        int pass = 0,
        PropertyBlock? block = null
    )
    {
        PropertyBlock? held = block?.Copy();
        steps.Add(on => on.DrawMesh(mesh, matrix, material, subMesh, pass, held));
    }

    public override void GetTemporary(
        int id,
        int width,
        int height,
        int depthBits = 0,
        TextureFormat format = TextureFormat.Rgba8,
        FilterMode filter = FilterMode.Bilinear,
        int samples = 1
    ) => steps.Add(on => on.GetTemporary(id, width, height, depthBits, format, filter, samples));
}
