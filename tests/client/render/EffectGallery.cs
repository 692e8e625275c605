using OrxPostProcess;
using Stage;
using Stage.Graphics;

namespace Client.Tests;

/// <summary>
/// Every screen effect with settings that show it well on the sample's town. The benchmarks use them too.
/// </summary>
public static class EffectGallery
{
    public static readonly OrderedDictionary<string, Func<VolumeProfile, VolumeComponent>> Effects = new()
    {
        ["gaussian"] = With<GaussianBlur3>(e => e.Passes.Override(2)),
        ["gaussian 16"] = With<GaussianBlur3>(e =>
        {
            e.Passes.Override(2);
            e.Downscaling.Override(16f);
        }),
        ["menu blur"] = With<MenuBlur3>(_ => { }),
        ["directional"] = With<DirectionalBlur3>(e =>
        {
            e.Strength.Override(2f);
            e.Angle.Override(1.3f);
        }),
        ["radial"] = With<RadialBlur3>(e =>
        {
            e.Strength.Override(0.2f);
            e.Vignette.Override(true);
        }),
        ["lens"] = With<LensDistortionBlur3>(e =>
        {
            e.Scale.Override(0.8f);
            e.CubicDistortion.Override(0.6f);
            e.Center.Override(new(0.5f, 0.5f));
        }),
        ["layered"] = Layered(BlurType.Blur, 0.6f),
        ["layered masked"] = With<Blurs>(e =>
        {
            e.strength.Override(1f);
            e.blurStrengthMap1.Override(Ring(Color.Black, Color.White));
        }),
        ["layered directional"] = Layered(BlurType.DirectionalBlur, 0.4f),
        ["layered radial"] = Layered(BlurType.RadialBlur, 1f),
        ["depth of field"] = With<FastDepthOfField>(e =>
        {
            e.strength.Override(0.5f);
            e.start.Override(18f);
        }),
        ["exposure"] = With<AutoExposure>(e =>
        {
            e.enable.Override(true);
            e.keyValue.Override(0.5f);
        }),
        ["flare"] = With<FlareLayer>(e => e.strength.Override(1f)),
        ["burn"] = With<BurnEffect3>(e =>
        {
            e.BurnAmount.Override(0.4f);
            e.LineWidth.Override(0.14f);
        }),
        ["frost"] = With<FrostFlowerEffect3>(e =>
        {
            e.LightIntensity.Override(-0.5f);
            e.NormalIntensity.Override(0.5f);
            e.BumpMapTex.Override(Load("FrostFlower_Normal"));
            e.AddtionTex.Override(Load("FrostFlower_Texture"));
        }),
        ["sand"] = With<SandStorm>(e =>
        {
            e.Intensity.Override(1f);
            e.NoiseTex.Override(Load("FpmNoise4chanel"));
            e.ColorValue.Override(Color.Clear);
            e.NoiseWeight.Override(new(0.235f, 0.072f, 0.133f, 0.057f));
        }),
        ["water"] = With<WaterWaveEffect3>(e =>
        {
            e.m_Progress.Override(0.3f);
            e.m_DistanceFactor.Override(60f);
            e.m_WaveWidth.Override(0.3f);
        }),
        ["heat"] = With<WaveDistortion>(e =>
        {
            e.UVScale.Override(0.03f);
            e.NoiseTex.Override(Load("FpmNoise4chanel"));
        }),
        ["flow"] = With<ScreenFlow3>(e =>
        {
            e.FadeIntensity.Override(1f);
            e.EdgeTex1.Override(Load("FpmNoise4chanel"));
            e.EdgeTex2.Override(Load("FpmNoise4chanel"));
            e.FieldSize.Override(0.35f);
            e.FieldEdgeBight.Override(1.5f);
            e.FieldEdgeColor.Override(new(1f, 0.6f, 1f));
            e.BottomColor.Override(new(0.5f, 0.1f, 0.6f));
            e.TopColor.Override(new(0.1f, 0.1f, 0.5f));
        }),
        ["simple flow"] = With<ScreenFlowSimple3>(e =>
        {
            e.FlowTex.Override(Load("FpmNoise4chanel"));
            e.Vector4Parameter.Override(new(0.1f, 0f, 0.6f, 0f));
        }),
        ["decal"] = With<DecalFade3>(e =>
        {
            e.Alpha.Override(0.9f);
            e.TexRes.Override(Ring(new(0.6f, 0, 0, 0), new(0.6f, 0, 0, 1)));
        }),
        ["sequence"] = With<Sequence3>(e =>
        {
            e.TargetTex.Override(Load("effects/FlareImages"));
            e.SequenceCol.Override(2);
            e.SequenceRow.Override(2);
            e.SequenceColor.Override(new(0.6f, 0.9f, 1f, 0.6f));
            e.SequenceIndexArray.Override([1]);
            e.SequenceIntervalArray.Override([1f]);
        }),
        ["own material"] = With<PostScreenRender>(e =>
        {
            e.m_Material.Override(
                new(Shader.Find("Effect/ScreenPicture")!) { MainTexture = Load("effects/FlareImages") }
            );
            e.m_Progress.Override(0.5f);
        }),
        ["transition"] = With<ScreenTransition>(e =>
        {
            e.strength.Override(0.55f);
            e.templateMap.Override(Ring(Color.Black, Color.White));
        }),
        ["eye"] = With<OpenEye>(e =>
        {
            e.strength.Override(1f);
            e.openPercent.Override(0.5f);
        }),
    };

    /// <summary>Loads the town with a sun that flares, and returns its camera.</summary>
    public static Camera OpenTown(StageHost host)
    {
        Stage.Scenes.SceneManager.LoadScene("Town");
        host.Step();
        Camera eye = Camera.Main!;
        (eye.Node.Position, eye.Node.EulerAngles) = (new(-3, 4.6f, -17), new(7, 8, 0));
        ESystemDriver.Instance!.InitDriver(eye.Node);
        AddSun(eye);
        return eye;
    }

    public static void AddSun(Camera eye)
    {
        eye.NeedsDepthTexture = true;
        LensFlare sun = new SceneObject("Flare").AddComponent<LensFlare>();
        sun.m_Flare = PackagedResources.Load<FlareDef>("effects/SunFlare");
        sun.m_FadeSpeed = 1000f;
        sun.Node.EulerAngles = new(9, 208, 0);
    }

    private static Func<VolumeProfile, VolumeComponent> With<T>(Action<T> set)
        where T : VolumeComponent =>
        profile =>
        {
            // A fresh component keeps nothing of the row before, but the menu blur needs the profile's settings.
            if (typeof(T) != typeof(MenuBlur3))
                profile.Remove<T>();
            T effect = profile.Add<T>();
            effect.Active = true;
            set(effect);
            return effect;
        };

    private static Func<VolumeProfile, VolumeComponent> Layered(BlurType type, float strength) =>
        With<Blurs>(e =>
        {
            e.blurType.Override(type);
            e.strength.Override(strength);
            e.blurDirectionAngle.Override(20f);
        });

    private static Texture2D Load(string name) => PackagedResources.Load<Texture2D>(name)!;

    private static Texture2D Ring(Color middle, Color border)
    {
        const int side = 64;
        Texture2D ring = new(side, side, linear: true) { Name = "Ring", WrapMode = TextureWrap.Clamp };
        for (int y = 0; y < side; y++)
        for (int x = 0; x < side; x++)
            ring.SetPixel(x, y, Color.Lerp(middle, border, new Vector2(x - 31.5f, y - 31.5f).Length / 28f - 0.5f));
        ring.Apply();
        return ring;
    }
}
