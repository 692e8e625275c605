#pragma shader "Hidden/Broken"
#pragma pass Forward cull=Off
// The error shader: a glaring stand-in for a shader that does not compile.
#include "stage.glsl"

#ifdef VERTEX
void main() { gl_Position = ToClip(WorldPosition(vertexPosition)); }
#else
out vec4 color;
void main() { color = vec4(1.0, 0.0, 1.0, 1.0); }
#endif
