#pragma shader "Hidden/Effects/LensDistortionBlur"
#pragma keywords PELOR_QUALITY_MID
#pragma pass Blur test=Always write=off cull=Off
// Smears each pixel towards where a distorting lens would show it. Without distortion the frame is unchanged.
#include "effects/streak.glsl"

uniform vec4 _Center;
uniform vec4 _Params; // the factor from texture coordinates to lens radii, distortion, cubic distortion, scale

#ifdef FRAGMENT
void main()
{
    vec2 offset = uv - _Center.xy;
    float radius = length(offset) * _Params.x;
    float bend = radius * radius * (_Params.y + _Params.z * radius) * _Params.w * 0.35;
    color = vec4(Streak(uv, uv - offset * bend / (1.0 + abs(bend))), 1.0);
}
#endif
