#pragma shader "Effect/DistortionReplace"
#pragma property texture _MainTex bump
#pragma property color _Color 1 1 1 1
#pragma queue Transparent
#pragma pass Forward blend=alpha write=off cull=Off
// Writes the distortion mask of particles: an offset centred on middle grey, weighted by the particle's alpha.
// The mask is cleared to black and its blue channel holds the coverage, so the offset is rg - 0.5 * b.
#include "stage.glsl"

uniform sampler2D _MainTex;
uniform vec4 _MainTex_ST, _Color;
VARY vec2 uv;
VARY float strength;

#ifdef VERTEX
void main()
{
    uv = vertexUv.xy * _MainTex_ST.xy + _MainTex_ST.zw;
    strength = vertexColor.a * _Color.a;
    gl_Position = ToClip(WorldPosition(vertexPosition));
}
#else
out vec4 color;
void main() { vec4 bend = texture(_MainTex, uv); color = vec4(bend.xy, 1.0, bend.a * strength); }
#endif
