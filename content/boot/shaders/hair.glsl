#pragma shader "PBR/Hair"
#pragma extends "lit.glsl"
#pragma property float _Character 1
#pragma property color _Color1 1 1 1 1
#pragma property color _Color2 1 1 1 1
#pragma property float _Color1Factor 0.3
#pragma property float _Color2Factor 0.7
#pragma property float _ColorFactorSize 0
#pragma property color _SpecularColor1 1 1 1 1
#pragma property color _SpecularColor2 1 1 1 1
#pragma property float _GlossMapScale 0.5
// Hair in two colours. Each is pure at the v that its factor gives, and they blend in between.
#define PAINTED
#include "lit.glsl"

#if defined(FRAGMENT) && PASS == 0
uniform vec4 _Color1, _Color2, _SpecularColor1, _SpecularColor2;
uniform float _Color1Factor, _Color2Factor, _ColorFactorSize;

void Paint(inout Surface s, inout float alpha)
{
    float low = min(_Color1Factor, _Color2Factor);
    float second = abs(smoothstep(low, max(max(_Color1Factor, _Color2Factor), low + 0.001), uv.y) - _ColorFactorSize);
    // Strands that run downwards reflect a ring of light around the head, a little above the line of sight.
    float above = s.normal.y - TowardsCamera(world).y * 0.5 - 0.4;
    float ring = max(0.0, 1.0 - abs(above) * (3.0 + 6.0 * _GlossMapScale));
    vec3 strands = mix(_Color1.rgb, _Color2.rgb, second), sheen = mix(_SpecularColor1.rgb, _SpecularColor2.rgb, second);
    s.albedo *= ToLinear(mix(strands, sheen, ring * ring * _GlossMapScale));
    s.specular = sheen * 0.04;
    s.smoothness = _GlossMapScale * 0.7;
}
#endif
