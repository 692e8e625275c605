#pragma shader "Tools/GetBlackImg"
#pragma pass Fill test=Always write=off cull=Off
// Fills its target with transparent black.
#include "stage.glsl"

#ifdef VERTEX
void main() { gl_Position = ToClip(WorldPosition(vertexPosition)); }
#else
out vec4 color;
void main() { color = vec4(0.0); }
#endif
