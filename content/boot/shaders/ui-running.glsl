#pragma shader "UI/Gorse/UVAnimation"
#pragma property texture _MainTex white
#pragma property color _Color 1 1 1 1
#pragma property vector _Speed 0 0 0 0
#pragma keywords UI_SIMULATE_GAMMA
#pragma queue Transparent
#pragma tag RenderType Transparent
#pragma pass Forward blend=alpha test=LessEqual write=off cull=Off
// An image that scrolls endlessly through its rectangle.
#include "canvas.glsl"

#ifndef VERTEX
uniform sampler2D _MainTex;
uniform vec4 _Speed; // in texture widths and heights per second

void main()
{
    Show(Repeated(_MainTex, uv + fract(_Speed.xy * _Time.y)) * tint);
}
#endif
