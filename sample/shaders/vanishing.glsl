#pragma shader "Sample/Vanishing"
#pragma extends "lit.glsl"
// For what vanishes or returns, by the alpha of its colour. It keeps its shadow.
#define PAINTED
#include "lit.glsl"

#if defined(FRAGMENT) && PASS == 0
void Paint(inout Surface s, inout float alpha)
{
    hidden = alpha < fract(dot(gl_FragCoord.xy, vec2(0.7549, 0.5698)));
}
#endif
