#pragma shader "Hidden/Uber"
#pragma keywords ENCODE BRIGHTNESS_IN_ALPHA SCALED BLOOM EXPOSED VIGNETTE CURVED_VIGNETTE CONTRAST WHEELS CURVES TONE_NEUTRAL TONE_FILMIC
#pragma keywords _SCREENTRANS_FADE _SCREENTRANS_TEXFADE _SCREENTRANS_TEXFADE_TEMPLATE _SCREENTRANS_2TEXFADE_TEMPLATE _SCREENTRANS_3TEXFADE_TEMPLATE _OPEN_EYE
#pragma pass Final test=Always write=off cull=Off
// The final post-processing pass: exposure, colour grading, tone mapping, full-screen overlays and sRGB conversion.
#include "stage.glsl"

uniform sampler2D _MainTex, _AutoExposureTex, _BloomTex, _CurveTex;
uniform vec4 _MainTex_TexelSize, _BloomParams, _ToneFilter, _ToneParams, _Lift, _Gamma, _Gain, _VignetteColor, _VignettePlace;
VARY vec2 uv;

#if defined(_SCREENTRANS_FADE) || defined(_SCREENTRANS_TEXFADE) || defined(_SCREENTRANS_TEXFADE_TEMPLATE) || defined(_SCREENTRANS_2TEXFADE_TEMPLATE) || defined(_SCREENTRANS_3TEXFADE_TEMPLATE)
#define COVERED
uniform vec4 _ScreenTransColor, _ScreenTransColor2, _ScreenTransColor3, _ScreenTransColor4;
flat VARY vec3 tint1, tint2, tint3, tint4; // those colours, linear
#endif

#ifdef VERTEX
void main()
{
    uv = vertexUv.xy;
    gl_Position = ToClip(WorldPosition(vertexPosition));
#ifdef COVERED
    tint1 = ToLinear(_ScreenTransColor.rgb);
    tint2 = ToLinear(_ScreenTransColor2.rgb);
    tint3 = ToLinear(_ScreenTransColor3.rgb);
    tint4 = ToLinear(_ScreenTransColor4.rgb);
#endif
}
#else
out vec4 color;

#ifdef COVERED
uniform sampler2D _ScreenTransTemplateTex, _ScreenTransTex, _ScreenTransTex2, _ScreenTransTex3;
uniform vec4 _ScreenTransTemplateTex_ST, _ScreenTransTex_ST, _ScreenTransTex2_ST, _ScreenTransTex3_ST;

// An overlay appears first where its mask is bright; at full strength it covers everything.
vec3 Layer(vec3 below, vec4 layer, float strength, float cover)
{
    float alpha = clamp((strength + cover - 1.0) / max(cover, 0.001), 0.0, 1.0);
    return mix(below, layer.rgb, alpha * layer.a);
}
vec4 Picture(sampler2D map, vec4 st, vec3 tint) { return texture(map, uv * st.xy + st.zw) * vec4(tint, 1.0); }
#endif

#ifdef _OPEN_EYE
uniform vec4 _OpenEyeColor, _OpenEyeParam; // 1 / softness, how far it is open
#endif

#ifdef TONE_FILMIC
// A filmic curve: it deepens shadows, rolls off highlights and desaturates strong colours towards white.
vec3 Tone(vec3 c)
{
    const mat3 into = mat3(0.59719, 0.07600, 0.02840, 0.35458, 0.90834, 0.13383, 0.04823, 0.01566, 0.83777);
    const mat3 back = mat3(1.60475, -0.10208, -0.00327, -0.53108, 1.10813, -0.07276, -0.07367, -0.00605, 1.07602);
    c = into * c * 1.5; // middle grey stays where it is
    c = (c * (c + 0.0245786) - 0.000090537) / (c * (0.983729 * c + 0.4329510) + 0.238081);
    return clamp(back * c, 0.0, 1.0);
}
#elif defined(TONE_NEUTRAL)
vec3 Tone(vec3 c)
{
    const float start = 0.76;
    float peak = max(c.r, max(c.g, c.b));
    if (peak < start) return c;
    float d = 1.0 - start, now = 1.0 - d * d / (peak + d - start);
    return mix(c * now / peak, vec3(now), 1.0 - 1.0 / (0.15 * (peak - now) + 1.0));
}
#endif

void main()
{
#ifdef SCALED
    vec3 c = texture(_MainTex, uv).rgb;
#else
    vec3 c = texelFetch(_MainTex, ivec2(uv * _MainTex_TexelSize.zw), 0).rgb;
#endif
#ifdef BLOOM
    c += texture(_BloomTex, uv).rgb * _BloomParams.rgb;
#endif
#ifdef EXPOSED
    c *= texelFetch(_AutoExposureTex, textureSize(_AutoExposureTex, 0) - 1, 0).r;
#endif
#ifdef VIGNETTE
    vec2 off = abs(uv - _VignettePlace.xy) * _VignettePlace.z;
    float inside = clamp(1.0 - dot(off, off), 0.0, 1.0);
#ifdef CURVED_VIGNETTE
    inside = pow(inside, _VignettePlace.w);
#endif
    c *= mix(_VignetteColor.rgb, vec3(1.0), inside);
#endif
    c *= _ToneFilter.rgb;
#ifdef CONTRAST
    // Contrast is applied in log space around middle grey.
    c = exp2((log2(max(c, 1e-5)) + 2.474) * _ToneParams.x - 2.474);
#endif
#ifdef WHEELS
    c = pow(max(c * _Gain.rgb + _Lift.rgb, 0.0), _Gamma.rgb);
#endif
    c = max(mix(vec3(dot(c, vec3(0.2126, 0.7152, 0.0722))), c, _ToneParams.y), 0.0);
#if defined(TONE_FILMIC) || defined(TONE_NEUTRAL)
    c = Tone(c);
#endif
#ifdef CURVES
    vec3 g = clamp(ToGamma(c), 0.0, 1.0);
    g = vec3(texture(_CurveTex, vec2(g.r, 0.5)).a, texture(_CurveTex, vec2(g.g, 0.5)).a, texture(_CurveTex, vec2(g.b, 0.5)).a);
    c = ToLinear(vec3(texture(_CurveTex, vec2(g.r, 0.5)).r, texture(_CurveTex, vec2(g.g, 0.5)).g, texture(_CurveTex, vec2(g.b, 0.5)).b));
#endif

#ifdef COVERED
    float cover = texture(_ScreenTransTemplateTex, uv * _ScreenTransTemplateTex_ST.xy + _ScreenTransTemplateTex_ST.zw).r;
#if defined(_SCREENTRANS_FADE) || defined(_SCREENTRANS_TEXFADE)
    cover = 1.0;
#endif
#ifdef _SCREENTRANS_FADE
    c = Layer(c, vec4(tint1, 1.0), _ScreenTransColor.a, cover);
#else
    c = Layer(c, Picture(_ScreenTransTex, _ScreenTransTex_ST, tint1), _ScreenTransColor.a, cover);
#endif
#if defined(_SCREENTRANS_2TEXFADE_TEMPLATE) || defined(_SCREENTRANS_3TEXFADE_TEMPLATE)
    c = Layer(c, Picture(_ScreenTransTex2, _ScreenTransTex2_ST, tint2), _ScreenTransColor2.a, cover);
#else
    c = Layer(c, vec4(tint2, 1.0), _ScreenTransColor2.a, cover);
#endif
#ifdef _SCREENTRANS_3TEXFADE_TEMPLATE
    c = Layer(c, Picture(_ScreenTransTex3, _ScreenTransTex3_ST, tint3), _ScreenTransColor3.a, cover);
#else
    c = Layer(c, vec4(tint3, 1.0), _ScreenTransColor3.a, cover);
#endif
    c = Layer(c, vec4(tint4, 1.0), _ScreenTransColor4.a, cover);
#endif

#ifdef _OPEN_EYE
    // The lids meet in the middle and are widest apart there.
    float lid = abs(uv.y - 0.5) * 2.0 / max(0.001, sqrt(max(0.0, 1.0 - (uv.x - 0.5) * (uv.x - 0.5) * 3.2)));
    // As they close, their soft edges move past the middle, so that a shut eye covers everything.
    float covered = (lid - _OpenEyeParam.y) * _OpenEyeParam.x + 1.0 - _OpenEyeParam.y;
    c = mix(c, ToLinear(_OpenEyeColor.rgb), _OpenEyeColor.a * smoothstep(0.0, 1.0, covered));
#endif

#ifdef ENCODE
    // Dithering by less than half a step hides banding and leaves pure black and white unchanged.
    c = ToGamma(c) + (fract(dot(gl_FragCoord.xy, vec2(0.754878, 0.569840))) - 0.5) * (0.9 / 255.0);
#endif
#ifdef BRIGHTNESS_IN_ALPHA
    color = vec4(c, EdgeBrightness(c));
#else
    color = vec4(c, 1.0);
#endif
}
#endif
