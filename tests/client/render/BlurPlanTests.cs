using OrxPostProcess;
using Stage;
using Stage.Graphics;

namespace Client.Tests;

/// <summary>Which passes the pyramids choose for a radius, in a frame of 1920 x 1080.</summary>
public class BlurPlanTests : EffectTest
{
    private readonly PassRecorder recorder = new();

    private RenderParams Frame =>
        new()
        {
            lib = Host.Graphics.Pipeline.customData!.CreateLibrary(Host.Graphics.Pipeline),
            cmd = recorder,
            descriptor = new(1920, 1080, TextureFormat.Rgba16F, 1),
        };

    [Theory]
    [InlineData(BlurType.Blur, 3.3f, "0 7")]
    [InlineData(BlurType.Blur, 8f, "0 0 7")]
    [InlineData(BlurType.Blur, 18f, "0 2 3 7")]
    [InlineData(BlurType.Blur, 60f, "0 0 4 5 6 7")]
    [InlineData(BlurType.Blur, 282f, "0 0 0 0 4 5 6 6 7")]
    [InlineData(BlurType.DirectionalBlur, 80f, "0 2 3 9")]
    [InlineData(BlurType.DirectionalBlur, 300f, "0 5 3 3 3 9")]
    [InlineData(BlurType.DirectionalBlur, 400f, "0 2 3 6 3 3 8 9")]
    [InlineData(BlurType.RadialBlur, 400f, "10 12 13 16 13 13 18 18 19")]
    [InlineData((BlurType)4, 100f, "")]
    public void A_layered_blur_adds_layers_as_the_radius_grows(BlurType type, float radius, string passes)
    {
        Blurs blur = new();
        blur.blurType.Override(type);
        blur.maxRadius.Override(1f);
        blur.strength.Override(radius / (type == BlurType.Blur ? 282.93f : 1157.32f));
        Assert.Equal(passes != "", blur.Render(Frame, null!));
        Assert.Equal(passes, string.Join(' ', recorder.Passes));
        Assert.Empty(recorder.Taken);
    }

    [Theory]
    [InlineData(3.3f, "0 2 13")]
    [InlineData(7f, "0 1 3 12 13")]
    [InlineData(19f, "0 1 7 6 12 13")]
    [InlineData(82.97f, "0 1 4 4 7 6 12 12 12 13")]
    [InlineData(295f, "0 1 4 4 4 10 9 12 12 12 12 13")]
    public void So_does_the_depth_of_field(float radius, string passes)
    {
        FastDepthOfField settings = new();
        settings.maxRadius.Override(1f);
        settings.strength.Override(radius / 295f);
        new FastDepthOfFieldRenderer().Render(Frame, settings);
        Assert.Equal(passes, string.Join(' ', recorder.Passes));
        Assert.Empty(recorder.Taken);
    }

    [Fact]
    public void A_flare_s_mesh_is_rebuilt_in_place_only_when_its_counter_changes()
    {
        FlareDef flare = new() { m_Elements = new FlareElement[2] };
        Mesh mesh = flare.CreateOrGetMesh()!;
        flare.m_Elements = new FlareElement[1];
        Assert.Equal(8, flare.CreateOrGetMesh()!.Vertices.Length);
        flare.m_ModifyCounter++;
        Assert.Same(mesh, flare.CreateOrGetMesh());
        flare.m_Elements = new FlareElement[3];
        Assert.Equal(4, flare.CreateOrGetMesh()!.Vertices.Length);
    }

    [Fact]
    public void Without_effect_data_nothing_is_drawn()
    {
        Assert.False(new Blurs().Render(Frame with { lib = null }, null!));
        Assert.False(new GaussianBlur3().Render(Frame with { lib = new OrxPostProcessDataLibrary(new()) }, null!));
        Assert.Empty(recorder.Passes);
    }

    [Theory]
    [InlineData(2f, 0.5f, 0.25f)]
    [InlineData(0f, 1000f, -499.5f)]
    [InlineData(-0.0001f, -1000f, 500.5f)]
    public void A_scale_about_the_centre_becomes_a_tiling(float scale, float tiling, float offset)
    {
        Vector4 found = OrxPostProcessUtil.ScaleOffsetToTillingOffset(
            new(scale, 1, 0, 0),
            OrxPostProcessUtil.OriginCenter
        );
        Assert.Equal(tiling, found.X, 0.01f);
        Assert.Equal(offset, found.Z, 0.01f);
    }

    [Theory]
    [InlineData(TextureLayout._1Large4Small, 3, 0.5f, 0.25f, 0f, 0.75f)]
    [InlineData(TextureLayout._1Large2Medium8Small, 2, 0.5f, 0.25f, 0f, 0.75f)]
    [InlineData(TextureLayout._1Large2Medium8Small, 10, 0.25f, 0.125f, 0.75f, 0.875f)]
    [InlineData(TextureLayout._1Large2Medium8Small, 11, 1f, 1f, 0f, 0f)]
    [InlineData(TextureLayout._4x4Grid, 6, 0.25f, 0.25f, 0.5f, 0.25f)]
    [InlineData((TextureLayout)(-1), 0, 1f, 1f, 0f, 0f)]
    public void A_flare_s_atlas_is_cut_from_the_top_left(
        TextureLayout layout,
        int image,
        float width,
        float height,
        float x,
        float y
    ) => Assert.Equal(new Vector4(width, height, x, y), FlareDef.UVTransformByImageIdx(layout, image));

    private sealed class PassRecorder : CommandBuffer
    {
        public List<int> Passes { get; } = [];
        public HashSet<int> Taken { get; } = [];

        public override void Blit(TargetId source, TargetId target, SceneMaterial? material, int pass) =>
            Passes.Add(pass);

        public override void GetTemporary(
            int id,
            int w,
            int h,
            int depth,
            TextureFormat format,
            FilterMode filter,
            int samples
        ) => Assert.True(Taken.Add(id));

        public override void ReleaseTemporary(int id) => Taken.Remove(id);

        public override void SetGlobalFloat(int id, float value) { }

        public override void SetGlobalVector(int id, Vector4 value) { }

        public override void SetGlobalMatrix(int id, Matrix4x4 value) { }

        public override void SetGlobalTexture(int id, TargetId value) { }

        public override void EnableKeyword(string name) { }

        public override void DisableKeyword(string name) { }

        public override void SetRenderTarget(TargetId target, TargetId second, TargetId depth) { }

        public override void SetViewport(Rect pixels) { }

        public override void ClearRenderTarget(bool depth, bool color, Color background) { }

        public override void SetViewProjection(Matrix4x4 view, Matrix4x4 projection) { }

        public override void DrawMesh(
            Mesh mesh,
            Matrix4x4 at,
            SceneMaterial material,
            int part,
            int pass,
            PropertyBlock? block
        ) { }

        public override void DrawRenderer(Renderer renderer, SceneMaterial material, int subMesh, int pass) { }

        public override void BeginSample(string name) { }

        public override void EndSample(string name) { }

        public override void Clear() { }
    }
}
