#pragma shader "UI/Gorse/HoleMask"
#pragma property color _Color 0 0 0 0
#pragma property vector _PosAndSize 0 0 0 0
#pragma property float _isCircle 0
#pragma property float _Edge 0
#pragma property float _Intensity 0
#pragma property float _Alpha 1
#pragma keywords UI_SIMULATE_GAMMA
#pragma queue Transparent
#pragma tag RenderType Transparent
#pragma pass Forward blend=alpha test=LessEqual write=off cull=Off
// Darkens everything but a hole. The texture coordinates are positions relative to the mask's centre.
#include "canvas.glsl"

#ifndef VERTEX
uniform vec4 _PosAndSize; // middle of the hole, and its size
uniform float _isCircle;
uniform float _Edge;      // width of the soft edge around the hole
uniform float _Intensity; // 0 gives a hard edge; 1 makes the edge start fully transparent
uniform float _Alpha;

// Returns the signed distance to the hole's edge, negative inside.
float Distance(vec2 from, vec2 reach)
{
    if (_isCircle > 0.5)
    {
        vec2 share = from / max(reach, vec2(0.001));
        return (length(share) - 1.0) * min(reach.x, reach.y);
    }
    vec2 beyond = abs(from) - reach;
    return length(max(beyond, 0.0)) + min(max(beyond.x, beyond.y), 0.0);
}

void main()
{
    float away = Distance(uv - _PosAndSize.xy, _PosAndSize.zw * 0.5);
    float line = max(fwidth(away), 0.0001);
    float dark = clamp(away / line + 0.5, 0.0, 1.0);
    if (_Edge > 0.0) dark *= mix(1.0, clamp(away / _Edge, 0.0, 1.0), clamp(_Intensity, 0.0, 1.0));
    color = vec4(tint.rgb, tint.a * dark * _Alpha);
}
#endif
