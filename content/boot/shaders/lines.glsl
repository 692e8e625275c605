#pragma shader "Hidden/Lines"
#pragma queue Overlay
#pragma pass Forward blend=alpha test=Always write=off cull=Off
// Debug lines in their own colours.
#include "stage.glsl"

VARY vec4 tint;

#ifdef VERTEX
void main() { tint = vec4(ToLinear(vertexColor.rgb), vertexColor.a); gl_Position = ToClip(WorldPosition(vertexPosition)); }
#else
out vec4 color;
void main() { color = tint; }
#endif
