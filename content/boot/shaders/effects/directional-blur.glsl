#pragma shader "Hidden/Effects/DirectionalBlur"
#pragma keywords PELOR_QUALITY_MID
#pragma pass Blur test=Always write=off cull=Off
// Smears the frame along one direction.
#include "effects/streak.glsl"

uniform vec4 _Params; // how far the smear reaches to either side, in texture coordinates

#ifdef FRAGMENT
void main() { color = vec4(Streak(uv - _Params.xy, uv + _Params.xy), 1.0); }
#endif
