#pragma shader "Unlit/CullingShader"
#pragma property texture _MainTex white
#pragma property color _Color 1 1 1 1
#pragma keywords UI_SIMULATE_GAMMA
#pragma queue Transparent
#pragma tag RenderType Transparent
#pragma pass Forward blend=alpha test=LessEqual write=off cull=Off
// Controls that are out of use: their picture without its colours.
#include "stage.glsl"

uniform sampler2D _MainTex;
uniform vec4 _Color;
VARY vec2 uv;
VARY vec4 tint;

#ifdef VERTEX
void main()
{
    uv = vertexUv.xy;
    tint = vertexColor * _Color;
#ifndef UI_SIMULATE_GAMMA
    tint.rgb = ToLinear(tint.rgb);
#endif
    gl_Position = ToClip(WorldPosition(vertexPosition));
}
#else
out vec4 color;
void main()
{
    color = texture(_MainTex, uv);
#ifdef UI_SIMULATE_GAMMA
    color.rgb = ToGamma(color.rgb);
#endif
    color *= tint;
    color.rgb = vec3(dot(color.rgb, vec3(0.299, 0.587, 0.114)));
    if (color.a < 0.001) discard;
}
#endif
