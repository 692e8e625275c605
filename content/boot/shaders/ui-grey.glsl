#pragma shader "Unlit/CullingShader"
#pragma property texture _MainTex white
#pragma property color _Color 1 1 1 1
#pragma keywords UI_SIMULATE_GAMMA
#pragma queue Transparent
#pragma tag RenderType Transparent
#pragma pass Forward blend=alpha test=LessEqual write=off cull=Off
// Draws an image in greyscale, for disabled controls.
#include "canvas.glsl"

#ifndef VERTEX
uniform sampler2D _MainTex;

void main()
{
    vec4 c = Sampled(texture(_MainTex, uv)) * tint;
    Show(vec4(vec3(dot(c.rgb, vec3(0.299, 0.587, 0.114))), c.a));
}
#endif
