#pragma shader "Stage/Silhouette"
#pragma pass Opaque test=Always write=off cull=Off
#pragma pass TransparentCutout test=Always write=off cull=Off
// A replacement shader for a shadow projector's camera. Its passes are named after the render types that cast a shadow.
#include "stage.glsl"

#ifdef VERTEX
void main() { gl_Position = ToClip(WorldPosition(vertexPosition)); }
#else
out vec4 color;
void main() { color = vec4(1.0); }
#endif
