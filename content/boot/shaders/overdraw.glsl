#pragma shader "test/overdraw"
#pragma pass Forward blend=One,One test=Always write=off
// A replacement shader that shows overdraw: every surface adds a little light, also where another one hides it.
#include "stage.glsl"

#ifdef VERTEX
void main() { gl_Position = ToClip(WorldPosition(vertexPosition)); }
#else
out vec4 color;
void main() { color = vec4(0.1, 0.025, 0.008, 0.0); }
#endif
