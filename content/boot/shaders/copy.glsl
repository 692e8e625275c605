#pragma shader "Hidden/Copy"
#pragma pass Copy test=Always write=off cull=Off
#pragma pass Encode test=Always write=off cull=Off
#pragma pass Decode test=Always write=off cull=Off
#pragma pass EncodeForEdges test=Always write=off cull=Off
// Copies the image unchanged, converts it to sRGB, or converts it from sRGB. The last pass also puts the brightness into
// alpha, for the edge filter.
#include "stage.glsl"

uniform sampler2D _MainTex;
uniform vec4 _MainTex_ST;
VARY vec2 uv;

#ifdef VERTEX
void main() { uv = vertexUv.xy * _MainTex_ST.xy + _MainTex_ST.zw; gl_Position = ToClip(WorldPosition(vertexPosition)); }
#else
out vec4 color;
void main()
{
    color = texture(_MainTex, uv);
#if PASS == 1 || PASS == 3
    color.rgb = ToGamma(color.rgb);
#elif PASS == 2
    color.rgb = ToLinear(color.rgb);
#endif
#if PASS == 3
    color.a = EdgeBrightness(color.rgb);
#endif
}
#endif
