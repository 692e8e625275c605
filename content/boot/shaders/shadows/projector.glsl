#pragma shader "Stage/ShadowProjector"
#pragma property texture _ShadowTex black
#pragma property float _Strength 0.6
#pragma pass Forward blend=multiply write=off test=LessEqual offset=-1,-1
// Darkens a surface where the projected picture is white.
#include "stage.glsl"

uniform sampler2D _ShadowTex;
uniform mat4 _WorldToProjector;
uniform float _Strength;
VARY vec3 projected;

#ifdef VERTEX
void main()
{
    vec3 world = WorldPosition(vertexPosition);
    projected = (_WorldToProjector * vec4(world, 1.0)).xyz;
    gl_Position = ToClip(world);
}
#else
out vec4 color;
void main()
{
    // The shadow fades out towards the sides of the projector's box, and ends at its near and far planes.
    vec3 off = abs(projected);
    float inside = (1.0 - smoothstep(0.9, 1.0, max(off.x, off.y))) * step(off.z, 1.0);
    float cover = texture(_ShadowTex, projected.xy * 0.5 + 0.5).r * inside;
    color = vec4(1.0 - vec3(1.0, 0.96, 0.88) * (cover * _Strength), 1.0);
}
#endif
