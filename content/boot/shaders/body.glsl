#pragma shader "PBR/Body"
#pragma extends "lit.glsl"
#pragma property float _Character 1
#pragma property texture _FashionMask black
#pragma property color _FashionDiffuseColorR 1 1 1 1
#pragma property color _FashionDiffuseColorG 1 1 1 1
#pragma property color _FashionDiffuseColorB 1 1 1 1
#pragma property color _FashionDiffuseColorA 1 1 1 1
#pragma property color _SpecColor 1 1 1 1
#pragma property float _RoughnessA 0.35
#pragma keywords HAS_FashionMask
// A clothed body with three dyes and a skin colour, which multiply its own colours.
#define PAINTED
#include "lit.glsl"

#if defined(FRAGMENT) && PASS == 0
#include "skin-surface.glsl"
uniform sampler2D _FashionMask;
uniform vec4 _FashionDiffuseColorR, _FashionDiffuseColorG, _FashionDiffuseColorB;

void Paint(inout Surface s, inout float alpha)
{
#ifdef HAS_FashionMask
    vec4 mask = texture(_FashionMask, uv);
#else
    // The alpha of the vertex colour names the slot: 0, 1/4, 2/4 or 3/4. Opaque colours are not dyed.
    vec4 mask = step(abs(vec4(0.0, 1.0, 2.0, 3.0) - tint.a * 4.0), vec4(0.5));
    alpha = 1.0;
#endif
    vec3 dye = mix(vec3(1.0), _FashionDiffuseColorR.rgb, mask.r);
    dye = mix(dye, _FashionDiffuseColorG.rgb, mask.g);
    dye = mix(dye, _FashionDiffuseColorB.rgb, mask.b);
    s.albedo *= ToLinear(dye);
    PaintSkin(s, mask.a);
}
#endif
