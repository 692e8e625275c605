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
    vec3 crystals = texture(_AddtionTex, at).rgb;

    // The brightest crystals reach farthest into the clear middle.
    float ice = smoothstep(0.5, 1.05, thickness + crystals.g * 0.5 * Saturate(thickness * 3.0));
    vec2 normal = texture(_BumpTex, at * 1.7).xy * 2.0 - 1.0;
    vec3 behind = Tap(_MainTex, uv + normal * _NormalIntensity * 0.07 * ice / Aspect());
    behind *= max(1.0 + _LightIntensity * ice, 0.0);

    vec3 cold = mix(vec3(0.36, 0.6, 0.95), vec3(1.05, 1.15, 1.2), crystals);
    color = vec4(mix(behind, cold, clamp((crystals * 1.1 + 0.42 * thickness * thickness) * ice * _AddtionIntensity, 0.0, 1.0)), 1.0);
}
#endif
