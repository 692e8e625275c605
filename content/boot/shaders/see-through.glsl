#pragma shader "Stage/SeeThrough"
#pragma property texture _MainTex white
#pragma property color _Color 1 1 1 1
#pragma property float _Alpha 0.5
#pragma property float _Glossiness 0.2
#pragma keywords SUN_SHADOWS SOFT_SHADOWS NEAR_LIGHTS LIGHT_PICTURES REFLECTION_PICTURE HAS_MainTex ENCODED_MainTex
#pragma queue Transparent
#pragma tag RenderType Transparent
#pragma pass Forward mask=0
#pragma pass Forward blend=alpha write=off test=LessEqual
// Draws an object between the camera and the player half transparent, showing only its nearest surface.
#include "stage.glsl"
#include "lighting.glsl"
#include "main-texture.glsl"

uniform vec4 _MainTex_ST, _Color;
uniform float _Alpha, _Glossiness, _GI_FacterForScene;
VARY vec2 uv;
VARY vec3 world, normal;
VARY vec4 tint;

#ifdef VERTEX
void main()
{
    uv = vertexUv.xy * _MainTex_ST.xy + _MainTex_ST.zw;
    world = WorldPosition(vertexPosition);
    normal = WorldNormal(vertexNormal);
    tint = vec4(ToLinear(vertexColor.rgb * _Color.rgb), vertexColor.a * _Color.a);
    PassShadows(world, normal);
    gl_Position = ToClip(world);
}
#else
out vec4 color;
void main()
{
#if PASS == 0
    color = vec4(0.0); // depth pre-pass
#else
    vec4 base = MainLinear(uv) * tint;
    Surface s = Surface(base.rgb * 0.96, normalize(normal), vec3(0.04), vec3(0.0), _Glossiness, 1.0);
    color = vec4(ApplyFog(Light(s, world, Surroundings(s.normal.y) * _GI_FacterForScene), world), base.a * _Alpha);
#endif
}
#endif
