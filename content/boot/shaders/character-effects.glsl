// What CharacterEffectController does to a character: the tint, the rim flash and the dissolve. A shader that includes
// this needs "stage.glsl" before it, and the keyword CHARACTOR_DISSOLVE_ON.
uniform vec4 _CharactorRimcolor, _CharactorSpecialColor;
uniform float _CharactorRimRange, _CharactorIntensity, _CharactorSpecialRange;

vec3 CharacterTint(vec3 own) { return mix(own, ToLinear(_CharactorSpecialColor.rgb), clamp(_CharactorSpecialRange, 0.0, 1.0)); }

// Returns the light of a rim flash. "edge" goes from 0 where the surface faces the camera to 1 at the silhouette. The
// range is its exponent, so a higher one gives a thinner rim.
vec3 RimFlash(float edge)
{
    return ToLinear(_CharactorRimcolor.rgb) * (_CharactorIntensity * pow(clamp(edge * 1.6, 1e-4, 1.0), max(_CharactorRimRange, 0.0)));
}

#if defined(FRAGMENT) && defined(CHARACTOR_DISSOLVE_ON)
uniform sampler2D _DissolveTex;
uniform vec4 _DissolveTexTilling, _DissolveInColor, _DissolveOutColor;
uniform float _DissolveIntensity, _DissolveMaxScale;

// Dissolves the surface from whole (at 0) to invisible (at 1). Returns the glow along the holes' edges.
vec3 Erode(vec2 uv)
{
    float noise = texture(_DissolveTex, uv * _DissolveTexTilling.xy + _DissolveTexTilling.zw).r * 0.98 + 0.01;
    if (noise < _DissolveIntensity) discard;
    float fromHole = (noise - _DissolveIntensity) / max(min(0.06 + _DissolveMaxScale, _DissolveIntensity), 1e-4);
    return fromHole < 1.0 ? ToLinear(mix(_DissolveOutColor.rgb, _DissolveInColor.rgb, fromHole)) : vec3(0.0);
}
#else
vec3 Erode(vec2 uv) { return vec3(0.0); }
#endif
