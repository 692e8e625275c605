#pragma shader "Stage/Lit"
#pragma property texture _MainTex white
#pragma property color _Color 1 1 1 1
#pragma property texture _BumpMap bump
#pragma property float _BumpScale 1
#pragma property texture _MetallicGlossMap white
#pragma property texture _SpecGlossMap white
#pragma property float _Metallic 0
#pragma property float _Glossiness 0.4
#pragma property texture _OcclusionMap white
#pragma property texture _EmissionMap white
#pragma property color _EmissionColor 0 0 0 1
#pragma property float _GlowsAtNight 0
#pragma property float _Cutoff 0
#pragma property float _Character 0
#pragma property float _Skin 0
#pragma property float _SrcBlend 1
#pragma property float _DstBlend 0
#pragma property float _ZWrite 1
#pragma property float _Cull 2
#pragma tag RenderType Opaque
#pragma keywords LOD_FADE_CROSSFADE ALBEDO_FADE_ON CHARACTOR_DISSOLVE_ON _ALPHATEST_ON _ALPHAPREMULTIPLY_ON
#pragma keywords _NORMALMAP_NEW _ALPHATEST_ON_NEW _ALPHABLEND_ON_NEW _ALPHAPREMULTIPLY_ON_NEW _SPECGLOSSMAP_NEW _EMISSION_NEW _METALLICGLOSSMAP_NEW
#pragma keywords PELOR_QUALITY_MID OutLineLight WEATHER_RAIN_ON WEATHER_SNOW_ON SCENE_FLOW_LIGHTING_ON UI_SIMULATE_GAMMA
#pragma keywords REFLECTION_PICTURE SUN_SHADOWS SOFT_SHADOWS NEAR_LIGHTS LIGHT_PICTURES USES_Character USES_EmissionColor
#pragma keywords HAS_MainTex ENCODED_MainTex HAS_BumpMap HAS_MetallicGlossMap HAS_SpecGlossMap HAS_OcclusionMap HAS_EmissionMap HAS_Lightmap
#pragma pass Forward blend=_SrcBlend,_DstBlend,One,OneMinusSrcAlpha write=_ZWrite cull=_Cull
#pragma pass ShadowCaster mask=0 cull=_Cull offset=1,1
// The standard lit shader for scenery and characters.
#include "stage.glsl"
#include "features.glsl"
#include "main-texture.glsl"
#include "character-effects.glsl"

uniform vec4 _MainTex_ST, _Color;
uniform float _Cutoff;
VARY vec2 uv;
VARY vec2 meshUv; // not tiled, so that a hit flash or an outline dissolves in the same places as the surface
#ifdef FRAGMENT
#include "fades.glsl"
#endif

#if PASS == 1
#ifdef VERTEX
void main()
{
    meshUv = vertexUv.xy;
    uv = meshUv * _MainTex_ST.xy + _MainTex_ST.zw;
    gl_Position = ToClip(WorldPosition(vertexPosition));
}
#else
void main()
{
    float solid = MainLinear(uv).a * _Color.a;
    Erode(meshUv);
    Dither();
#ifdef CUT_OUT
    if (solid < _Cutoff) discard;
#endif
}
#endif
#else

#include "lighting.glsl"
uniform sampler2D _BumpMap, _MetallicGlossMap, _SpecGlossMap, _OcclusionMap, _EmissionMap, _Lightmap;
uniform vec4 _EmissionColor, _LightmapPlace;
uniform float _GI_FacterForScene, _GlobalT2TD2N, _GlowsAtNight;
uniform vec4 _OutLineLightColor, _OutLineLightDir;
uniform float _OutLineLightIntensity, _OutLineLightThreshold;
uniform float _BumpScale, _Metallic, _Glossiness, _Character;
VARY vec2 lightmapUv;
VARY vec3 world, normal;
VARY vec4 tangent, tint;
#ifdef USES_Character
VARY vec3 fill, rim;
#else
const vec3 fill = vec3(0.0), rim = vec3(0.0);
#endif
#if defined(_EMISSION_NEW) && defined(USES_EmissionColor)
#define GLOWING
flat VARY vec3 glow;
#else
const vec3 glow = vec3(0.0);
#endif

#ifdef VERTEX
#ifdef USES_Character
#include "characters.glsl"
#endif

void main()
{
    meshUv = vertexUv.xy;
    uv = meshUv * _MainTex_ST.xy + _MainTex_ST.zw;
    lightmapUv = vertexUv2.xy * _LightmapPlace.xy + _LightmapPlace.zw;
    world = WorldPosition(vertexPosition);
    normal = WorldNormal(vertexNormal);
#ifdef BUMPY
    mat3 toWorld = mat3(ObjectToWorld());
    tangent = vec4(toWorld * vertexTangent.xyz, vertexTangent.w * sign(determinant(toWorld))); // mirroring flips the handedness
#else
    tangent = vec4(0.0);
#endif
    tint = vec4(CharacterTint(ToLinear(vertexColor.rgb * _Color.rgb)), vertexColor.a * _Color.a);
#ifdef GLOWING
    glow = ToLinear(_EmissionColor.rgb) * mix(1.0, _GlobalT2TD2N, _GlowsAtNight);
#endif
#ifdef USES_Character
    fill = FillLight(normal) * _Character;
    rim = CharacterRim(world, normal) * _Character;
    PassCharacterEnvironment();
#endif
    PassShadows(world, normal);
    gl_Position = ToClip(world);
}
#else
#include "weather.glsl"
out vec4 color;

#ifdef PAINTED
// A shader that extends this one changes the surface here. To leave the pixel out, it sets "hidden": textures are still
// read after this, and "discard" would spoil their mipmap levels in the neighbouring pixels.
bool hidden = false;
void Paint(inout Surface s, inout float alpha);
#endif

vec3 Normal()
{
    vec3 n = normalize(normal);
#ifdef BUMPY
    vec3 bump = texture(_BumpMap, uv).xyz * 2.0 - 1.0, t = tangent.xyz - n * dot(n, tangent.xyz);
    t *= inversesqrt(max(dot(t, t), 1e-20)); // a mesh without tangents stays smooth
    n = normalize(t * bump.x * _BumpScale + cross(n, t) * tangent.w * bump.y * _BumpScale + n * max(bump.z, 0.1));
#endif
    return gl_FrontFacing ? n : -n;
}

Surface SurfaceOf(vec3 base)
{
    Surface s = Surface(base, Normal(), vec3(0.04), glow, _Glossiness, 1.0);
    float metal = _Metallic;
#ifdef METAL_MAPPED
    vec4 gloss = texture(_MetallicGlossMap, uv);
    metal *= gloss.r;
    s.smoothness *= gloss.a;
#endif
#ifdef SHINE_MAPPED
    vec4 shine = texture(_SpecGlossMap, uv);
    s.specular = shine.rgb;
    s.smoothness *= shine.a;
#endif
#ifdef ALBEDO_FADE_ON
    Dissolve(uv, s.albedo, s.smoothness);
#endif
    s.specular = mix(s.specular, s.albedo, metal);
    s.albedo *= (1.0 - metal) * 0.96;
#ifdef HAS_OcclusionMap
    s.occlusion = texture(_OcclusionMap, uv).g;
#endif
#ifdef HAS_EmissionMap
    s.emission *= texture(_EmissionMap, uv).rgb;
#endif
#ifdef OutLineLight
    // A back light that gives characters a rim.
    float edge = 1.0 - max(dot(s.normal, TowardsCamera(world)), 0.0);
    float behind = max(dot(s.normal, -_OutLineLightDir.xyz), 0.0);
    s.emission += _OutLineLightColor.rgb * _OutLineLightIntensity * _Character * smoothstep(min(_OutLineLightThreshold, 0.999), 1.0, edge) * behind;
#endif
    return s;
}

void main()
{
    vec4 base = MainLinear(uv) * tint;
    float solid = base.a;
    Surface s = SurfaceOf(base.rgb);
#ifdef PAINTED
    Paint(s, base.a);
#endif
    Weather(s, world, 1.0 - _Character);
#ifdef GLASSY
    s.albedo *= base.a; // premultiplied alpha, so reflections do not fade with transparency
#elif !defined(_ALPHABLEND_ON_NEW)
    base.a = 1.0;
#endif
#ifdef HAS_Lightmap
    vec3 around = texture(_Lightmap, lightmapUv).rgb * 2.0;
#else
    vec3 around = Surroundings(s.normal.y);
#endif
    vec3 lit = Light(s, world, around * mix(_GI_FacterForScene, 1.0, _Character) + fill);

    // Nothing reads a texture after the first of these.
    s.emission += rim + Erode(meshUv);
    Dither();
#ifdef CUT_OUT
    if (solid < _Cutoff) discard;
#endif
#ifdef PAINTED
    if (hidden) discard;
#endif

    color = vec4(ApplyFog(lit + s.emission, world), base.a);
#ifdef GLASSY
    color.rgb -= ApplyFog(vec3(0.0), world) * (1.0 - base.a); // the background is already fogged
#endif
#ifdef UI_SIMULATE_GAMMA
    color.rgb = ToGamma(color.rgb);
#endif
}
#endif
#endif
