/*
 * Translates the transition's parameters into one keyword and a set of colours, textures and
 * tilings on the uber material. SetUp first builds a LayerData for the template and for each of
 * the three textured layers, which settles whether that layer counts as textured. Those answers
 * choose the keyword, and the keyword decides which texture slots must be filled. The fourth layer
 * is only a colour and is written directly.
 */
using Stage.Graphics;

namespace OrxPostProcess;

/// <summary>
/// Covers the screen with up to four layers of colour, three of which can have a texture. With a template map, the
/// layers come in where the map is brightest first.
/// </summary>
public sealed class ScreenTransition : CompositeEffect
{
    /// <summary>
    /// Only the texture and tiling ids of this one are used, because the template goes through
    /// SetTexture and not through SetMtrLayer.
    /// </summary>
    private static readonly LayerIds Template = new("", "_ScreenTransTemplateTex");
    private static readonly LayerIds First = new("_ScreenTransColor", "_ScreenTransTex");
    private static readonly LayerIds Second = new("_ScreenTransColor2", "_ScreenTransTex2");
    private static readonly LayerIds Third = new("_ScreenTransColor3", "_ScreenTransTex3");
    private static readonly int FourthColor = Shader.PropertyToId("_ScreenTransColor4");

    public readonly ClampedFloatParameter strength = new(0f, 0f, 1f);
    public readonly TextureParameter templateMap = new(null);
    public readonly Vector4Parameter templateMapScaleOffset = new(OrxPostProcessUtil.WholeScreen);
    public readonly BoolParameter templateMapKeepAspect = new(false);
    public readonly ColorParameter color1 = new(Color.White);
    public readonly TextureParameter texture1 = new(null);
    public readonly Vector4Parameter texture1ScaleOffset = new(OrxPostProcessUtil.WholeScreen);
    public readonly BoolParameter texture1KeepAspect = new(false);
    public readonly ColorParameter color2 = new(Color.White.WithAlpha(0f));
    public readonly TextureParameter texture2 = new(null);
    public readonly Vector4Parameter texture2ScaleOffset = new(OrxPostProcessUtil.WholeScreen);
    public readonly BoolParameter texture2KeepAspect = new(false);
    public readonly ColorParameter color3 = new(Color.White.WithAlpha(0f));
    public readonly TextureParameter texture3 = new(null);
    public readonly Vector4Parameter texture3ScaleOffset = new(OrxPostProcessUtil.WholeScreen);
    public readonly BoolParameter texture3KeepAspect = new(false);
    public readonly ColorParameter color4 = new(Color.White.WithAlpha(0f));

    // Profiles may set these two, but they have no effect.
    public readonly ClampedFloatParameter fadeDistance = new(0.5f, 0.01f, 1f);
    public readonly ClampedFloatParameter openPercent = new(1f, 0f, 1f);

    public override bool IsActive() => strength > 0.01f;

    private protected override void SetUp(SceneMaterial uber, TargetDescriptor frame)
    {
        // The cast comes before the division, which would otherwise drop the fraction: 1920 by
        // 1080 gives about 1.78 and not 1.
        float aspect = (float)frame.Width / Math.Max(1, frame.Height);
        // White with a strength of 1 keeps the template's alpha at 1, so whether it counts depends
        // on its texture alone and not on how far the transition has come.
        LayerData template = new(Color.White, templateMap, templateMapScaleOffset, templateMapKeepAspect, 1f, aspect);
        LayerData first = new(color1, texture1, texture1ScaleOffset, texture1KeepAspect, strength, aspect);
        LayerData second = new(color2, texture2, texture2ScaleOffset, texture2KeepAspect, strength, aspect);
        LayerData third = new(color3, texture3, texture3ScaleOffset, texture3KeepAspect, strength, aspect);
        // The order matters: the first match wins, and it must cover the layers below it. With a
        // second texture but no template map, the two-texture keyword is chosen and the template
        // slot gets plain white.
        uber.EnableKeyword(
            third.hasTex ? "_SCREENTRANS_3TEXFADE_TEMPLATE"
            : second.hasTex ? "_SCREENTRANS_2TEXFADE_TEMPLATE"
            : template.hasTex ? "_SCREENTRANS_TEXFADE_TEMPLATE"
            : first.hasTex ? "_SCREENTRANS_TEXFADE"
            : "_SCREENTRANS_FADE"
        );

        // Each keyword also samples the textures of the ones below it, which are then plain white.
        bool usesTemplate = third.hasTex || second.hasTex || template.hasTex;
        if (usesTemplate)
            template.SetTexture(uber, Template);
        // Forcing writes the white fallback into a slot that the keyword samples although its
        // layer has no texture. The material keeps its values between calls, so without this the
        // slot could still hold the texture of an earlier transition.
        first.SetMtrLayer(uber, First, forceSetTex: usesTemplate);
        second.SetMtrLayer(uber, Second, forceSetTex: third.hasTex);
        third.SetMtrLayer(uber, Third, forceSetTex: false);
        // This layer has no LayerData, so its alpha is scaled by the strength here, as the
        // constructor does for the others.
        uber.SetColor(FourthColor, color4.Value.WithAlpha(color4.Value.A * strength));
    }

    /// <summary>
    /// The shader property ids of one layer. The tiling's name is the texture's name with "_ST"
    /// added, so the two cannot drift apart.
    /// </summary>
    private sealed class LayerIds(string color, string texture)
    {
        public int Color { get; } = Shader.PropertyToId(color);
        public int Texture { get; } = Shader.PropertyToId(texture);
        public int Tiling { get; } = Shader.PropertyToId(texture + "_ST");
    }

    /// <summary>
    /// One layer, ready for the material: its colour faded by the strength, its texture or a white
    /// substitute, and the tiling that fits that texture to the frame.
    /// </summary>
    private readonly struct LayerData
    {
        private readonly Color c;
        private readonly Texture tex;
        private readonly Vector4 st;
        public readonly bool hasTex;

        public LayerData(
            Color color,
            Texture? texture,
            Vector4 scaleOffset,
            bool keepAspect,
            float strength,
            float dstAspect
        )
        {
            c = color.WithAlpha(color.A * strength);
            // A texture counts only if it is a Texture2D and the faded colour is still visible. An
            // alpha of 0.02 at strength 0.04 gives 0.0008, so the layer is treated as untextured,
            // and the chosen keyword can therefore change while the strength moves.
            hasTex = texture != null && texture is Texture2D && c.A >= 0.001f;
            tex = hasTex ? texture! : Texture2D.White;
            // This must follow the choice of tex, because the tiling is worked out for the texture
            // that will really be bound, the white one included.
            st = OrxPostProcessUtil.ScaleOffsetToTillingOffsetFixedAspect(
                scaleOffset,
                OrxPostProcessUtil.OriginCenter,
                tex,
                keepAspect,
                dstAspect,
                1f
            );
        }

        /// <summary>
        /// The colour is written even for an untextured layer, which replaces the value left by an
        /// earlier call.
        /// </summary>
        public void SetMtrLayer(SceneMaterial material, LayerIds ids, bool forceSetTex)
        {
            material.SetColor(ids.Color, c);
            if (hasTex || forceSetTex)
                SetTexture(material, ids);
        }

        public void SetTexture(SceneMaterial material, LayerIds ids)
        {
            material.SetTexture(ids.Texture, tex);
            material.SetVector(ids.Tiling, st);
        }
    }
}
