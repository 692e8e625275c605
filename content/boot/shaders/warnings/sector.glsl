#pragma shader "Effect/RoundWarning"
#pragma property color _Color 1 0.13 0.08 1
#pragma property color _EdgeColor 1 0.76 0.45 1
#pragma property float _FillRange 0
#pragma property float _FillEdgeWidth 0.025
#pragma property float _OuterRadius 0.5
#pragma property float _OuterEdgeWidth 0.025
#pragma property float _InnerRadius 0
#pragma property float _InnerEdgeWidth 0
#pragma property float _SectorAngle 360
#pragma queue 2950
#pragma tag RenderType Transparent
#pragma pass Forward blend=premultiplied write=off cull=Off
// A circle, a ring, or a sector around the forward axis. It fills outwards from its inner radius.
#include "warnings/warning.glsl"

#ifndef VERTEX
uniform float _OuterRadius, _OuterEdgeWidth, _InnerRadius, _InnerEdgeWidth, _SectorAngle;
out vec4 color;

// The distance to the nearer straight side of the sector, negative outside it.
float InsideSides(float radius)
{
    float halfAngle = radians(_SectorAngle * 0.5);
    vec2 side = vec2(sin(halfAngle), cos(halfAngle)), mirrored = vec2(abs(place.x), place.y);
    float across = side.x * mirrored.y - side.y * mirrored.x;
    return dot(mirrored, side) > 0.0 ? across : radius * sign(across);
}

void main()
{
    float radius = length(place);
    float toOuter = _OuterRadius - radius;
    float toInner = min(_InnerRadius > 0.0 ? radius - _InnerRadius : 1.0, _SectorAngle < 360.0 ? InsideSides(radius) : 1.0);
    float edge = toOuter < toInner ? _OuterEdgeWidth : _InnerEdgeWidth;
    color = Warning(min(toOuter, toInner), _InnerRadius + _FillRange - radius, edge);
}
#endif
