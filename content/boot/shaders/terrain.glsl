#pragma shader "Stage/Terrain"
#pragma property color _Color 1 1 1 1
#pragma property float _Glossiness 0.1
#pragma property color _LayerColor0 1 1 1 1
#pragma property color _LayerColor1 1 1 1 1
#pragma property color _LayerColor2 1 1 1 1
#pragma property color _LayerColor3 1 1 1 1
#pragma property texture _Layer0 white
#pragma property texture _Layer1 white
#pragma property texture _Layer2 white
#pragma property texture _Layer3 white
#pragma tag RenderType Opaque
#pragma keywords PELOR_QUALITY_MID WEATHER_RAIN_ON WEATHER_SNOW_ON SCENE_FLOW_LIGHTING_ON
#pragma keywords SUN_SHADOWS SOFT_SHADOWS NEAR_LIGHTS LIGHT_PICTURES REFLECTION_PICTURE
#pragma keywords HAS_Layer0 HAS_Layer1 HAS_Layer2 HAS_Layer3 ENCODED_Layer0 ENCODED_Layer1 ENCODED_Layer2 ENCODED_Layer3
#pragma pass Forward
#pragma pass ShadowCaster mask=0 offset=1,1
// A terrain's four layers, weighted by the vertex colour. Layers without a texture are summed in the vertex shader,
// and each chunk binds only the textures that show on it.
#include "stage.glsl"

#if PASS == 1
#ifdef VERTEX
void main() { gl_Position = ToClip(WorldPosition(vertexPosition)); }
#else
void main() { }
#endif
#else

#include "lighting.glsl"
uniform vec4 _Color, _LayerColor0, _LayerColor1, _LayerColor2, _LayerColor3;
uniform vec4 _LayerRepeats; // texture repeats per metre, for each layer
uniform float _Glossiness, _GI_FacterForScene;
uniform sampler2D _Layer0, _Layer1, _Layer2, _Layer3;
VARY vec3 world, normal, plain, tint0, tint1, tint2, tint3;

#ifdef VERTEX
vec3 Tint(vec4 layer, float weight) { return ToLinear(layer.rgb * _Color.rgb) * (weight * 0.96); }

void main()
{
    world = WorldPosition(vertexPosition);
    normal = vertexNormal;
    tint0 = Tint(_LayerColor0, vertexColor.r);
    tint1 = Tint(_LayerColor1, vertexColor.g);
    tint2 = Tint(_LayerColor2, vertexColor.b);
    tint3 = Tint(_LayerColor3, vertexColor.a);
    plain = vec3(0.0);
#ifndef HAS_Layer0
    plain += tint0;
#endif
#ifndef HAS_Layer1
    plain += tint1;
#endif
#ifndef HAS_Layer2
    plain += tint2;
#endif
#ifndef HAS_Layer3
    plain += tint3;
#endif
    PassShadows(world, normal);
    gl_Position = ToClip(world);
}
#else
#include "weather.glsl"
out vec4 color;

vec3 Read(sampler2D layer, float repeats) { return texture(layer, world.xz * repeats).rgb; }

void main()
{
    vec3 albedo = plain;
#if defined(ENCODED_Layer0)
    albedo += tint0 * ToLinearQuickly(Read(_Layer0, _LayerRepeats.x));
#elif defined(HAS_Layer0)
    albedo += tint0 * Read(_Layer0, _LayerRepeats.x);
#endif
#if defined(ENCODED_Layer1)
    albedo += tint1 * ToLinearQuickly(Read(_Layer1, _LayerRepeats.y));
#elif defined(HAS_Layer1)
    albedo += tint1 * Read(_Layer1, _LayerRepeats.y);
#endif
#if defined(ENCODED_Layer2)
    albedo += tint2 * ToLinearQuickly(Read(_Layer2, _LayerRepeats.z));
#elif defined(HAS_Layer2)
    albedo += tint2 * Read(_Layer2, _LayerRepeats.z);
#endif
#if defined(ENCODED_Layer3)
    albedo += tint3 * ToLinearQuickly(Read(_Layer3, _LayerRepeats.w));
#elif defined(HAS_Layer3)
    albedo += tint3 * Read(_Layer3, _LayerRepeats.w);
#endif
    Surface s = Surface(albedo, normalize(normal), vec3(0.04), vec3(0.0), _Glossiness, 1.0);
    Weather(s, world, 1.0);
    vec3 lit = Light(s, world, Surroundings(s.normal.y) * _GI_FacterForScene);
    color = vec4(ApplyFog(lit + s.emission, world), 1.0);
}
#endif
#endif
