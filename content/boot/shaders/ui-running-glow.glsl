#pragma shader "UI/Gorse/IllumineUVAnimation"
#pragma property texture _MainTex white
#pragma property color _Color 1 1 1 1
#pragma property vector _Speed 0 0 0 0
#pragma property texture _Illum black
#pragma property float _Power 1
#pragma keywords UI_SIMULATE_GAMMA
#pragma queue Transparent
#pragma tag RenderType Transparent
#pragma pass Forward blend=alpha test=LessEqual write=off cull=Off
// A scrolling image that lights up where a second, static image is bright.
#include "canvas.glsl"

#ifndef VERTEX
uniform sampler2D _MainTex;
uniform sampler2D _Illum;
uniform vec4 _Speed; // in texture widths and heights per second
uniform float _Power;

void main()
{
    vec4 c = Repeated(_MainTex, uv + fract(_Speed.xy * _Time.y)) * tint;
    vec4 glow = Sampled(texture(_Illum, uv));
    Show(vec4(c.rgb * (1.0 + glow.rgb * glow.a * _Power), c.a));
}
#endif
