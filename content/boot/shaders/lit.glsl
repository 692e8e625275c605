#pragma shader "Stage/Lit"
#pragma property texture _MainTex white
#pragma property color _Color 1 1 1 1
#pragma property texture _BumpMap bump
#pragma property float _BumpScale 1
#pragma property texture _MetallicGlossMap white
#pragma property float _Metallic 0
#pragma property float _Glossiness 0.4
#pragma property texture _OcclusionMap white
#pragma property texture _EmissionMap white
#pragma property color _EmissionColor 0 0 0 1
#pragma property float _Cutoff 0
#pragma property float _Character 0
#pragma property float _SrcBlend 1
#pragma property float _DstBlend 0
#pragma property float _ZWrite 1
#pragma property float _Cull 2
#pragma tag RenderType Opaque
#pragma keywords LOD_FADE_CROSSFADE ALBEDO_FADE_ON OutLineLight
#pragma keywords _NORMALMAP _ALPHATEST_ON PELOR_QUALITY_MID POINT_LIGHT_SIMULATION UI_SIMULATE_GAMMA
#pragma pass Forward blend=_SrcBlend,_DstBlend,One,OneMinusSrcAlpha write=_ZWrite cull=_Cull
#pragma pass ShadowCaster mask=0 cull=_Cull offset=1,1
// Surfaces of scene and characters under sun, lights and sky.
#include "stage.glsl"

uniform sampler2D _MainTex;
uniform vec4 _MainTex_ST, _Color;
uniform float _Cutoff;
VARY vec2 uv;
#ifdef FRAGMENT
#include "fades.glsl"
#endif

#if PASS == 1
#ifdef VERTEX
void main() { uv = vertexUv.xy * _MainTex_ST.xy + _MainTex_ST.zw; gl_Position = ToClip(WorldPosition(vertexPosition)); }
#else
void main()
{
    Dither();
#ifdef _ALPHATEST_ON
    if (texture(_MainTex, uv).a * _Color.a < _Cutoff) discard;
#endif
}
#endif
#else

#include "lighting.glsl"
uniform sampler2D _BumpMap, _MetallicGlossMap, _OcclusionMap, _EmissionMap;
uniform vec4 _EmissionColor, _GlobalSceneColor, _GlobalCharacterColor;
#ifdef OutLineLight
uniform vec4 _OutLineLightColor, _OutLineLightDir;
uniform float _OutLineLightIntensity, _OutLineLightThreshold;
#endif
uniform float _BumpScale, _Metallic, _Glossiness, _Character;
VARY vec2 lightmapUv;
VARY vec3 world, normal;
VARY vec4 tangent, tint;

#ifdef VERTEX
void main()
{
    uv = vertexUv.xy * _MainTex_ST.xy + _MainTex_ST.zw;
    lightmapUv = vertexUv2.xy;
    world = WorldPosition(vertexPosition);
    normal = WorldNormal(vertexNormal);
    tangent = vec4(mat3(ObjectToWorld()) * vertexTangent.xyz, vertexTangent.w);
    tint = vec4(ToLinear(vertexColor.rgb * _Color.rgb), vertexColor.a * _Color.a);
    gl_Position = ToClip(world);
}
#else
out vec4 color;
void main()
{
    Dither();
    vec4 base = texture(_MainTex, uv) * tint;
#ifdef _ALPHATEST_ON
    if (base.a < _Cutoff) discard;
#endif
    vec3 n = normalize(gl_FrontFacing ? normal : -normal);
#ifdef _NORMALMAP
    vec3 bump = texture(_BumpMap, uv).xyz * 2.0 - 1.0, t = normalize(tangent.xyz - n * dot(n, tangent.xyz));
    n = normalize(t * bump.x * _BumpScale + cross(n, t) * tangent.w * bump.y * _BumpScale + n * max(bump.z, 0.1));
#endif
    vec4 gloss = texture(_MetallicGlossMap, uv);
    float metal = gloss.r * _Metallic;
    Surface s;
    s.smoothness = gloss.a * _Glossiness;
#ifdef ALBEDO_FADE_ON
    Dissolve(uv, base.rgb, s.smoothness);
#endif
    s.albedo = base.rgb * (1.0 - metal) * 0.96;
    s.specular = mix(vec3(0.04), base.rgb, metal);
    s.normal = n;
    s.occlusion = texture(_OcclusionMap, uv).g;
    s.emission = texture(_EmissionMap, uv).rgb * ToLinear(_EmissionColor.rgb);
#ifdef OutLineLight
    // A light from behind that draws the edge of characters.
    float edge = 1.0 - max(dot(n, normalize(_CameraPosition.xyz - world)), 0.0);
    s.emission += _OutLineLightColor.rgb * _OutLineLightIntensity * _Character * smoothstep(_OutLineLightThreshold, 1.0, edge) * max(dot(n, -_OutLineLightDir.xyz), 0.0);
#endif
    vec3 lit = Light(s, world, lightmapUv) * mix(_GlobalSceneColor.rgb, _GlobalCharacterColor.rgb, _Character);
    color = vec4(ApplyFog(lit, world), base.a);
#ifdef UI_SIMULATE_GAMMA
    color.rgb = ToGamma(color.rgb);
#endif
}
#endif
#endif
