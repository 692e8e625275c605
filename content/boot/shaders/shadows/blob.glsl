#pragma shader "Stage/ShadowBlob"
#pragma property float _Strength 0.6
#pragma keywords LOD_FADE_CROSSFADE
#pragma queue 2900
#pragma tag RenderType Transparent
#pragma pass Forward blend=multiply write=off offset=-1,-1
// A soft dark disc on a plane of one unit. It needs no texture.
#include "stage.glsl"

uniform float _Strength;
VARY vec2 fromMiddle;

#ifdef VERTEX
void main()
{
    fromMiddle = vertexPosition.xz * 2.0;
    gl_Position = ToClip(WorldPosition(vertexPosition));
}
#else
#include "fades.glsl"

out vec4 color;
void main()
{
    Dither();
    float cover = 1.0 - smoothstep(0.1, 1.0, dot(fromMiddle, fromMiddle));
    color = vec4(1.0 - vec3(1.0, 0.96, 0.88) * (cover * _Strength), 1.0);
}
#endif
