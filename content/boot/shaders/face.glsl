#pragma shader "PBR/Detail/Face"
#pragma extends "skin.glsl"
#pragma property texture _FaceDetailTex black
#pragma property texture _BlendShapeRange black
#pragma property vector _CurrentUsedChanel 0 0 0 0
#pragma property color _CurBlendShapeValue 0 0 0 0
#pragma property float _HasIris 1
#pragma property texture _Mask9 black
#pragma property vector _Chanel9 0 0 0 0
#pragma property color _Color9 0 0 0 1
#pragma property float _Roughness9 0.35
#pragma property texture _Mask10 black
#pragma property vector _Chanel10 0 0 0 0
#pragma property color _Color10 0 0 0 1
#pragma property float _Roughness10 0.35
#pragma property texture _Mask11 black
#pragma property vector _Chanel11 0 0 0 0
#pragma property color _Color11 0 0 0 1
#pragma property float _Roughness11 0.35
#pragma property texture _Mask12 black
#pragma property vector _Chanel12 0 0 0 0
#pragma property color _Color12 0 0 0 1
#pragma property float _Roughness12 0.35
#pragma property texture _Mask13 black
#pragma property vector _Chanel13 0 0 0 0
#pragma property color _Color13 0 0 0 1
#pragma property float _Roughness13 0.35
#pragma property texture _Mask14 black
#pragma property vector _Chanel14 0 0 0 0
#pragma property color _Color14 0 0 0 1
#pragma property float _Roughness14 0.35
#pragma property vector _UVMatrixRS12 1 0 0 1
#pragma property vector _UVMatrixT12 0 0 0 0
#pragma keywords HAS_FaceDetailTex HAS_BlendShapeRange
// Skin with decals: first the baked ones, then those that are being edited.
#define PAINTED
#include "lit.glsl"

#if defined(FRAGMENT) && PASS == 0
#include "skin-surface.glsl"
#include "decals.glsl"
uniform sampler2D _FaceDetailTex, _BlendShapeRange;
uniform vec4 _CurrentUsedChanel, _CurBlendShapeValue;
uniform float _HasIris;

void Paint(inout Surface s, inout float alpha)
{
    PaintSkin(s, 1.0);
    Decals decals = Decals(vec4(0.0), s.smoothness);
#ifdef HAS_FaceDetailTex
    decals.color = clamp(texture(_FaceDetailTex, uv), 0.0, 1.0);
#endif
    LayMakeUp(decals, uv);
    if (_HasIris > 0.5) LayIris(decals, uv);
    s.albedo = s.albedo * (1.0 - decals.color.a) + decals.color.rgb;
    s.emission *= 1.0 - decals.color.a;
    s.smoothness = decals.smoothness;
#ifdef HAS_BlendShapeRange
    // The area that a drag will change is highlighted. It is chosen by its channel or by its shade of red.
    vec4 area = texture(_BlendShapeRange, uv);
    float picked = step(abs(area.r - _CurBlendShapeValue.r), 0.002) * step(0.002, _CurBlendShapeValue.r);
    s.emission += vec3(0.04, 0.10, 0.16) * clamp(dot(area, _CurrentUsedChanel) + picked, 0.0, 1.0);
#endif
}
#endif
