#pragma shader "Stage/Unlit"
#pragma property texture _MainTex white
#pragma property color _Color 1 1 1 1
#pragma keywords UI_SIMULATE_GAMMA
#pragma tag RenderType Opaque
// An opaque, unlit surface.
#include "stage.glsl"

uniform sampler2D _MainTex;
uniform vec4 _MainTex_ST, _Color;
VARY vec2 uv;
flat VARY vec4 tint;

#ifdef VERTEX
void main()
{
    uv = vertexUv.xy * _MainTex_ST.xy + _MainTex_ST.zw;
    tint = vec4(ToLinear(_Color.rgb), _Color.a);
    gl_Position = ToClip(WorldPosition(vertexPosition));
}
#else
out vec4 color;
void main()
{
    color = texture(_MainTex, uv) * tint;
#ifdef UI_SIMULATE_GAMMA
    color.rgb = ToGamma(color.rgb);
#endif
}
#endif
