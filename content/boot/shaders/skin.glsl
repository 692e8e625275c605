#pragma shader "PBR/Skin"
#pragma extends "lit.glsl"
#pragma property float _Character 1
#pragma property float _Skin 1
#pragma property color _FashionDiffuseColorA 1 1 1 1
#pragma property color _SpecColor 1 1 1 1
#pragma property float _RoughnessA 0.35
// Bare skin.
#define PAINTED
#include "lit.glsl"

#if defined(FRAGMENT) && PASS == 0
#include "skin-surface.glsl"
void Paint(inout Surface s, inout float alpha) { PaintSkin(s, 1.0); }
#endif
