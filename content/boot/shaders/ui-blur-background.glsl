#pragma shader "UI/BlurBackground"
#pragma property texture _MainTex white
#pragma property texture _BlurMap black
#pragma property color _Color 1 1 1 1
#pragma property float _ColorRange 1
#pragma keywords UI_SIMULATE_GAMMA
#pragma queue Transparent
#pragma tag RenderType Transparent
#pragma pass Forward blend=alpha test=LessEqual write=off cull=Off
// Shows the blurred scene that lies behind an image. The sprite's alpha gives the shape, and the image's colour tints it.
#include "canvas.glsl"

#ifndef VERTEX
uniform sampler2D _MainTex;
uniform sampler2D _BlurMap; // the whole screen, in linear colour
uniform float _ColorRange; // scales the brightness: 0 is black and 1 leaves the scene unchanged

void main()
{
    vec3 scene = Sampled(texture(_BlurMap, gl_FragCoord.xy * _ScreenSize.zw)).rgb;
    Show(vec4(scene * _ColorRange, texture(_MainTex, uv).a) * tint);
}
#endif
