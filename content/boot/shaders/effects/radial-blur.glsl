#pragma shader "Hidden/Effects/RadialBlur"
#pragma keywords PELOR_QUALITY_MID
#pragma pass Blur test=Always write=off cull=Off
#pragma pass BlurWithVignette test=Always write=off cull=Off
// Smears the frame away from a centre, as a fast zoom would.
#include "effects/streak.glsl"

uniform vec4 _Params; // strength, centre
uniform vec4 _VignetteParams; // sharpness, darkness

#ifdef FRAGMENT
void main()
{
    vec2 toCentre = _Params.yz - uv;
    color = vec4(Streak(uv, uv + toCentre * min(_Params.x, 1.0) * 0.7), 1.0);
#if PASS == 1
    // The border darkens as the blur sets in. Sharpness moves the start of the darkening outwards, and so makes its slope steeper.
    float start = min(_VignetteParams.x * 0.6, 0.95);
    float shade = smoothstep(start, 1.0, length(toCentre) * (0.75 + _VignetteParams.y));
    color.rgb *= 1.0 - shade * Saturate(_VignetteParams.y * 1.3) * Saturate(_Params.x * 5.0);
#endif
}
#endif
