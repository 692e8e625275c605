// Fading models in and out, by dithering or by dissolving with a noise texture.
#ifdef LOD_FADE_CROSSFADE
uniform vec4 _CrossFade; // x: -1 to 0 fades in, 1 to 0 fades out
uniform float _LodFade; // the same for a level of detail; 0 while that does not change

// The patterns for fading in and out are complementary, so two cross-fading models leave no gaps.
void Dither()
{
    const float pattern[16] = float[](0.0, 8.0, 2.0, 10.0, 12.0, 4.0, 14.0, 6.0, 3.0, 11.0, 1.0, 9.0, 15.0, 7.0, 13.0, 5.0);
    ivec2 p = ivec2(gl_FragCoord.xy) & 3;
    float d = (pattern[p.y * 4 + p.x] + 0.5) / 16.0, v = _LodFade == 0.0 ? _CrossFade.x : _LodFade;
    if (v > 0.0 ? d >= v : d < -v) discard;
}
#else
void Dither() { }
#endif

uniform float _GlossMapScale;

#ifdef ALBEDO_FADE_ON
uniform sampler2D _CharacterFadeTex, _CharacterFadeDissolveTex;
uniform vec4 _CharacteFadeDissolveTillingOffset, _FadeDissolveInColor, _FadeDissolveOutColor;
uniform float _CharacteFadePercentage;

// Dissolves from the surface's own texture (at 0) to another texture (at 1), with a glowing border.
void Dissolve(vec2 uv, inout vec3 albedo, inout float smoothness)
{
    float noise = texture(_CharacterFadeDissolveTex, uv * _CharacteFadeDissolveTillingOffset.xy + _CharacteFadeDissolveTillingOffset.zw).r * 0.98 + 0.01;
    float beyond = _CharacteFadePercentage - noise, border = clamp(1.0 - abs(beyond) / 0.06, 0.0, 1.0) * step(0.001, _CharacteFadePercentage) * step(_CharacteFadePercentage, 0.999);
    vec3 other = texture(_CharacterFadeTex, uv).rgb;
    albedo = beyond > 0.0 ? other : albedo;
    vec4 glow = beyond > 0.0 ? _FadeDissolveInColor : _FadeDissolveOutColor;
    albedo = mix(albedo, ToLinear(glow.rgb), border * glow.a);
    smoothness *= _GlossMapScale;
}
#endif
