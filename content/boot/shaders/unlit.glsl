#pragma shader "Stage/Unlit"
#pragma property texture _MainTex white
#pragma property color _Color 1 1 1 1
#include "stage.glsl"

uniform sampler2D _MainTex;
uniform vec4 _MainTex_ST, _Color;
VARY vec2 uv;

#ifdef VERTEX
void main() { uv = vertexUv.xy * _MainTex_ST.xy + _MainTex_ST.zw; gl_Position = ToClip(WorldPosition(vertexPosition)); }
#else
out vec4 color;
void main() { color = texture(_MainTex, uv) * vec4(ToLinear(_Color.rgb), _Color.a); }
#endif
