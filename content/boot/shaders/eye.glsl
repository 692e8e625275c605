#pragma shader "PBR/Detail/Eye"
#pragma extends "lit.glsl"
#pragma property float _Character 1
#pragma property float _Glossiness 0.8
#pragma property texture _Mask13 black
#pragma property vector _Chanel13 0 0 0 0
#pragma property color _Color13 0 0 0 1
#pragma property float _Roughness13 0.35
// Eyes that have a material of their own, with the iris as a decal.
#define PAINTED
#include "lit.glsl"

#if defined(FRAGMENT) && PASS == 0
#include "decals.glsl"

void Paint(inout Surface s, inout float alpha)
{
    Decals decals = Decals(vec4(0.0), s.smoothness);
    LayIris(decals, uv);
    s.albedo = s.albedo * (1.0 - decals.color.a) + decals.color.rgb;
}
#endif
