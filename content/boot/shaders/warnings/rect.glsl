#pragma shader "Effect/RectangleWarning"
#pragma property color _Color 1 0.13 0.08 1
#pragma property color _EdgeColor 1 0.76 0.45 1
#pragma property float _FillRange 0
#pragma property float _FillEdgeWidth 0.025
#pragma property float _ULength 0.5
#pragma property float _VLength 0.5
#pragma property float _EdgeWidth 0.025
#pragma property float _FillCenter 0
#pragma queue 2950
#pragma tag RenderType Transparent
#pragma pass Forward blend=premultiplied write=off cull=Off
// A rectangle that fills from its back edge or from its centre. It is full when _FillRange reaches _VLength.
#include "warnings/warning.glsl"

#ifndef VERTEX
uniform float _ULength, _VLength, _EdgeWidth, _FillCenter;
out vec4 color;

float InsideBox(vec2 halfSize)
{
    vec2 toSides = halfSize - abs(place);
    return min(toSides.x, toSides.y);
}

void main()
{
    vec2 halfSize = vec2(_ULength, _VLength);
    float fromCenter = InsideBox(halfSize * _FillRange / max(_VLength, 1e-5));
    float fromBack = 2.0 * _FillRange - _VLength - place.y;
    color = Warning(InsideBox(halfSize), _FillCenter > 0.5 ? fromCenter : fromBack, _EdgeWidth);
}
#endif
