#pragma shader "Tools/CreateFace"
#pragma property texture _MainTex white
#pragma pass Bake test=Always write=off cull=Off
// Bakes the decals of a face. The skin is left out, so that it keeps its resolution and can still change its colour.
#include "stage.glsl"

VARY vec2 uv;

#ifdef VERTEX
void main() { uv = vertexUv.xy; gl_Position = ToClip(WorldPosition(vertexPosition)); }
#else
#include "decals.glsl"
out vec4 color;

void main()
{
    Decals decals = Decals(vec4(0.0), 0.0);
    LayMakeUp(decals, uv);
    LayIris(decals, uv);
    color = decals.color;
}
#endif
