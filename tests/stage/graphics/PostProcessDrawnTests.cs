/*
 * Renders small scenes and compares pixels to pin down when post-processing effects run, what they
 * are given and what they leave behind. The constructor builds what the tests share: a red camera
 * picture and a volume whose profile starts empty. A test adds effects to that profile and gives
 * them delegates, which Effect.Render calls; Writes makes the usual kind, a blit with one colour
 * expression. Rendering a frame then runs them, so a delegate has to be in place before Shot.
 * Expected colours are in sRGB, where a linear 0.5 becomes 188.
 */
using Stage;
using Stage.Graphics;

namespace Stage.Tests;

/// <summary>How effects take part in post-processing.</summary>
public sealed class PostProcessDrawnTests : FlatSceneTest
{
    private const string Over = "#pragma pass Effect test=Always write=off cull=Off";
    private readonly VolumeProfile profile = new();

    /// <summary>
    /// An effect whose drawing is supplied by the test. It is active only while Draw holds a
    /// delegate, and Render relies on that: without one, Value is null and the call would throw.
    /// </summary>
    private abstract class Effect(EPostProcessRenderQueue queue, bool swaps) : PostProcessComponentBase
    {
        public readonly VolumeParameter<Func<RenderParams, bool>?> Draw = new(null);

        public override EPostProcessRenderQueue GetRenderQueue() => queue;

        public override bool IsActive() => Draw.Value is not null;

        public override bool NeedSwapBuffer() => swaps;

        public override bool Render(RenderParams param, CameraView view) => Draw.Value!(param);
    }

    private sealed class First() : Effect(EPostProcessRenderQueue.BeforePostProcess, true);

    private sealed class Second() : Effect(EPostProcessRenderQueue.BeforePostProcess, true);

    /// <summary>
    /// Asks for no buffer swap, so its result has to end up in param.src rather than in param.dst.
    /// </summary>
    private sealed class InPlace() : Effect(EPostProcessRenderQueue.BeforePostProcessBlend, false);

    private sealed class Never() : Effect(EPostProcessRenderQueue.None, false);

    private sealed class Step(PostProcessSlot slot, Func<RenderParams, bool> draw) : PostProcessStep
    {
        public override PostProcessSlot Slot => slot;
        public override bool IsActive => true;
        public override bool ReadsDepth => true;

        public override bool Render(RenderParams param, CameraView view) => draw(param);
    }

    private sealed class EffectData : PostProcessCustomData
    {
        public readonly List<Library> Made = [];

        public override PostProcessDataLibraryBase CreateLibrary(PipelineSettings pipeline)
        {
            Made.Add(new());
            return Made[^1];
        }
    }

    private sealed class Library : PostProcessDataLibraryBase
    {
        public int Cleanups;

        public override void Cleanup() => Cleanups++;
    }

    public PostProcessDrawnTests()
    {
        _ = Host.Graphics.Volumes.Get<Second>(); // asking for an effect early does not change the order
        Array.ForEach([typeof(First), typeof(Second), typeof(InPlace)], Host.Graphics.Volumes.Register);
        Host.Graphics.Pipeline.FiltersEdges = false;
        AddCamera(Color.Red).Owner.AddComponent<CameraData>().PostProcessing = true;
        new SceneObject("Volume").AddComponent<Volume>().SharedProfile = profile;
    }

    /// <summary>
    /// The material is made once per call, and the returned delegate reuses it in each frame. The
    /// colour is a GLSL expression in which c is the source pixel, so "c.grba" turns red into
    /// green. With a false answer the blit is still recorded, but its result must not be used.
    /// </summary>
    private static Func<RenderParams, bool> Writes(string color, bool answer = true)
    {
        SceneMaterial material = Written(Over, $"vec4 c = texture(_MainTex, uv); color = {color};");
        return param =>
        {
            param.cmd.Blit(param.src, param.dst, material);
            return answer;
        };
    }

    [Theory]
    [InlineData(1)]
    [InlineData(4)]
    public void Each_effect_works_on_what_the_one_before_left(int samples)
    {
        QualitySettings.AntiAliasing = samples;
        SceneMaterial green = Written(Over + " blend=add", "color = vec4(0.0, 1.0, 0.0, 1.0);");
        // Red becomes (0, 1, 0) here, then (0, 0, 0.5) in First, and InPlace adds green to give
        // (0, 1, 0.5), which is (0, 255, 188). With First ahead of Second no blue would be left,
        // so the colour also proves their order.
        profile.Add<Second>().Draw.Override(Writes("c.grba"));
        profile.Add<First>().Draw.Override(Writes("vec4(c.r, c.b, c.g * 0.5, 1.0)"));
        // Has a delegate and so is active, but its queue is None. If it ran, its exception would
        // be an error for AssertNoErrors to find.
        profile.Add<Never>().Draw.Override(_ => throw new InvalidOperationException());
        profile
            .Add<InPlace>()
            .Draw.Override(param =>
            {
                // The target is read and then drawn to, so it has to be resolved twice.
                param.cmd.Blit(param.src, param.dst);
                param.cmd.SetRenderTarget(param.src);
                param.cmd.Blit(param.src, default, green);
                return true;
            });

        AssertNear(new(0, 255, 188, 255), Middle(Shot()));
        AssertNoErrors();
    }

    [Fact]
    public void An_effect_that_skips_or_fails_leaves_the_picture_alone()
    {
        // White is drawn to the destination, but the false answer has to discard it, or the
        // picture would not stay red.
        profile.Add<First>().Draw.Override(Writes("vec4(1.0)", answer: false));
        profile.Add<Second>().Draw.Override(_ => throw new InvalidOperationException("no luck"));

        AssertNear(Color.Red, Middle(Shot()));
        Assert.Contains("no luck", Assert.Single(Log).Text);
    }

    [Fact]
    public void The_pipelines_own_steps_run_before_and_after_the_effects()
    {
        Color32 seenLast = default;
        // Added first but runs last, as the slots decide and not the order in the list. Red turns
        // green in the depth of field step and blue in First, which is what this step sees. The
        // gray exposure texture then halves it to 188.
        Host.Graphics.PostProcessSteps.Add(
            new Step(
                PostProcessSlot.AutoExposure,
                param =>
                {
                    Texture2D read = new(1, 1);
                    // The pixel is read at once and not through the command buffer, so the earlier
                    // draws must have been executed when this step is called.
                    RenderTexture.Active = (RenderTexture)Shader.GetGlobalTexture(param.src)!;
                    read.ReadPixels(new(0, 0, 1, 1), 0, 0);
                    seenLast = read.GetPixel(0, 0);
                    param.cmd.SetGlobalTexture(Shader.PropertyToId("_AutoExposureTex"), Texture2D.LinearGray);
                    return true;
                }
            )
        );
        // Without a depth texture this step would answer false and not swap red and green, and the
        // final colour would be a shade of red.
        Host.Graphics.PostProcessSteps.Add(
            new Step(
                PostProcessSlot.FastDepthOfField,
                param => Shader.GetGlobalTexture("_CameraDepthTexture") != null && Writes("c.grba")(param)
            )
        );
        profile.Add<First>().Draw.Override(Writes("c.rbga"));

        AssertNear(new(0, 0, 188, 255), Middle(Shot()));
        AssertNear(Color.Blue, seenLast);
    }

    [Fact]
    public void Effects_share_a_material_for_the_final_pass_whose_keywords_are_reset_each_frame()
    {
        SceneMaterial uber = new(Shader.Find("Hidden/Uber")!);
        Func<RenderParams, bool> HandsOver(string keyword) =>
            param =>
            {
                param.UpdateUberMtr(uber);
                param.uberMtr.EnableKeyword(keyword);
                param.uberMtr.SetColor("_ScreenTransColor", Color.White);
                return false;
            };
        profile.Add<ToneCurve>().Mode.Override(ToneMode.Filmic);
        profile.Add<First>().Draw.Override(HandsOver("_SCREENTRANS_FADE"));
        profile.Add<Second>().Draw.Override(HandsOver("_OPEN_EYE"));

        AssertNear(Color.White, Middle(Shot()), 0);
        profile.Get<First>()!.Active = false;
        // The material is the same object as in the frame before, so a fade keyword that was not
        // reset would still turn the picture white.
        Assert.True(Middle(Shot()).G < 0.3f);
    }

    [Fact]
    public void Effects_get_the_one_library_of_the_effect_data_while_it_is_assigned_to_the_pipeline()
    {
        List<PostProcessDataLibraryBase?> given = [];
        profile
            .Add<First>()
            .Draw.Override(param =>
            {
                given.Add(param.lib);
                return false;
            });
        EffectData data = new();

        // One frame per entry: the library appears with the data, stays the same for the second
        // frame, and is cleaned up once when the data is taken away.
        foreach (EffectData? hung in (EffectData?[])[null, data, data, null])
        {
            Host.Graphics.Pipeline.customData = hung;
            Frames(1);
        }

        Library library = Assert.Single(data.Made);
        Assert.Equal([null, library, library, null], given);
        Assert.Equal(1, library.Cleanups);
        Assert.Null(library.Load(Written("", "no such word").Shader));
        Assert.NotNull(library.Load(Shader.Find("Hidden/Uber")));
    }

    [Fact]
    public void An_effect_can_draw_a_mesh_into_two_smaller_targets_and_leaves_nothing_behind()
    {
        int colors = Shader.PropertyToId("_Colors");
        int weights = Shader.PropertyToId("_Weights");
        SceneMaterial split = Written(Over, "color = texture(_MainTex, uv).grba; second = vec4(0.0, 0.5, 0.0, 0.0);");
        SceneMaterial join = Written(
            Over + "\nuniform sampler2D _Colors, _Weights;",
            "color = texture(_Colors, uv) * texture(_Weights, uv).g;"
        );
        Mesh screen = Mesh.Quad(2, 2);
        profile
            .Add<First>()
            .Draw.Override(param =>
            {
                var (cmd, (width, height, format, _)) = (param.cmd, param.descriptor);
                cmd.GetTemporary(colors, width / 2, height / 2, 0, format);
                cmd.GetTemporary(weights, width / 2, height / 2, 0, TextureFormat.Rg16F);
                cmd.SetGlobalTexture(Shader.PropertyToId("_MainTex"), param.src);
                // One draw fills both targets: colors gets the red picture swapped to green, and
                // weights gets 0.5 in its green channel. The join shader multiplies them to a
                // green of 0.5, which is 188.
                cmd.SetRenderTarget(colors, weights);
                cmd.DrawMesh(screen, Matrix4x4.Identity, split);
                // No source is given, because join reads both targets by their global names. They
                // can be released only after this blit.
                cmd.Blit(default, param.dst, join);
                cmd.ReleaseTemporary(colors);
                cmd.ReleaseTemporary(weights);
                return true;
            });

        AssertNear(new(0, 188, 0, 255), Shot().GetPixel(2, 2));
        // Counted after the first shot, when whatever can be reused exists, so a target left over
        // by the second would raise the number. The shots check opposite corners, as the mesh has
        // to cover the whole picture.
        int held = Host.Graphics.GpuObjectCount;
        AssertNear(new(0, 188, 0, 255), Shot().GetPixel(317, 177));
        Assert.Equal(held, Host.Graphics.GpuObjectCount);
        AssertNoErrors();
    }

    [Fact]
    public void The_stock_effects_do_what_their_names_say()
    {
        Camera camera = Camera.AllCameras[0];
        camera.BackgroundColor = Color.Gray;
        AddQuad(Written("", "color = vec4(20.0);"), Vector3.Zero, 2);
        Color With(VolumeParameter parameter, object value, int x, int y)
        {
            // The override lasts for one shot, so each effect is judged alone although the earlier
            // ones stay in the profile.
            parameter.OverrideBoxed(value);
            Color seen = Shot().GetPixel(x, y);
            parameter.IsOverridden = false;
            return seen;
        }

        AssertNear(Color.Gray, Shot().GetPixel(180, 90), 1);
        Assert.True(With(profile.Add<Bloom>().Intensity, 1f, 180, 90).R > 0.7f);
        Assert.True(With(profile.Add<Vignette>().Intensity, 0.4f, 5, 5).R < 0.4f);
        Assert.True(
            With(profile.Add<LiftGammaGain>().Gain, new Vector4(1, 0, 0, 0), 5, 5) is { R: > 0.55f, G: < 0.49f }
        );
        // A curve that is flat at zero removes red and leaves the other channels as they were.
        AssertNear(
            new(0, 128, 128, 255),
            With(profile.Add<ColorCurves>().Red, AnimationCurve.Linear(0, 0, 1, 0), 5, 5)
        );
    }
}
