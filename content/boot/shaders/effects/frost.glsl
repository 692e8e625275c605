#pragma shader "Hidden/Effects/Frost"
#pragma pass Frost test=Always write=off cull=Off
// Frost on a pane: rough ice refracts the frame, and crystals grow over it from the border.
#include "effects/screen.glsl"

uniform sampler2D _BumpTex, _AddtionTex;
uniform float _LightIntensity, _NormalIntensity, _AddtionIntensity;
uniform vec4 _RangeParams; // the scale and shift from the closeness to the border to the thickness of the ice

#ifdef FRAGMENT
void main()
{
    vec2 at = uv * Aspect();
    float thickness = Saturate(BorderCloseness() * _RangeParams.x + _RangeParams.y);

    // Large ferns lie over a mat of small ones. The second layer is turned, which hides that the texture repeats.
    vec3 ferns = texture(_AddtionTex, at * 0.9).rgb;
    vec3 needles = texture(_AddtionTex, mat2(1.5, 1.4, -1.4, 1.5) * at).rgb;
    vec2 normal = texture(_BumpTex, at * 2.3).xy * 2.0 - 1.0;

    // The front of the ice is ragged: it runs ahead along the crystals, and none of them floats free of it.
    float reach = thickness + (ferns.g * 0.3 + needles.g * 0.14) * Saturate(thickness * 3.0);
    float ice = smoothstep(0.6, 0.95, reach);
    float rime = smoothstep(0.72, 1.25, reach);

    // Rough ice scatters the light, so what lies behind it is both bent and blurred.
    vec2 bend = normal * _NormalIntensity * 0.05 * ice / Aspect();
    vec2 across = vec2(-normal.y, normal.x) * _NormalIntensity * 0.05 * ice / Aspect();
    vec3 behind = (Tap(_MainTex, uv + bend) + Tap(_MainTex, uv - bend * 0.5 + across) + Tap(_MainTex, uv - bend * 0.5 - across)) / 3.0;
    behind *= max(1.0 + _LightIntensity * ice, 0.0);

    // Facets that face the upper left catch the light.
    float facet = dot(normal, vec2(-0.6, 0.8));
    vec3 crystals = 1.0 - (1.0 - ferns * 0.9) * (1.0 - needles * (0.35 + 0.4 * rime));
    vec3 cold = mix(vec3(0.24, 0.48, 0.85), vec3(1.1, 1.22, 1.3), crystals) * (1.0 + facet * 0.35);
    cold += smoothstep(0.45, 0.7, facet * needles.g) * 1.5;
    vec3 cover = clamp((crystals * 0.95 * ice + 0.5 * rime) * _AddtionIntensity, 0.0, 1.0);
    color = vec4(mix(behind, cold, cover), 1.0);
}
#endif
