#pragma shader "Stage/Grass"
#pragma property color _Color 1 1 1 1
#pragma property vector _WaveParams 1.6 0.35 0.7 0.25
#pragma property vector _GrassObstacleProcess 0 0 0 0
#pragma property vector _GrassObstacleOffset 0 0 0 0
#pragma property float _GrassObstacleAmplitude 0
#pragma tag RenderType Opaque
#pragma keywords PELOR_QUALITY_MID WEATHER_RAIN_ON WEATHER_SNOW_ON SCENE_FLOW_LIGHTING_ON
#pragma keywords SUN_SHADOWS NEAR_LIGHTS LIGHT_PICTURES
#pragma pass Forward cull=Off
// Blades of grass that sway in the wind, bend away from what moves through them, and turn their flat side to the camera.
// A blade covers so few pixels that it is lit at its vertices. These have:
//   uv   xyz: the way from the blade's root to its tip; w: the distance at which it has sunk into the ground
//   uv2  x and y: an offset across and along the blade, as the camera sees it; z: 0 at the root and 1 at the tip
#include "stage.glsl"

VARY vec3 shade;

#ifdef VERTEX
#define VERTEX_LIT
#include "lighting.glsl"
#include "weather.glsl"
#include "bend.glsl"

uniform vec4 _Color;
uniform float _GI_FacterForScene;
uniform vec4 _WaveParams; // the gusts' speed, their frequency over the ground, their strength, and the blades' flutter
uniform vec4 _GrassGlobalOffset; // the wind, of length 0.5
uniform sampler2D _GrassGlobalObstacleTex;
uniform vec4 _GrassGlobalObstacleTexUVParams, _GrassGlobalObstacleOffset, _GrassObstacleProcess;
uniform float _GrassObstacleAmplitude;

// Returns how far a blade leans, as a share of its height. Gusts roll across the meadow in bent fronts.
vec2 Wind(vec2 place, out float gust)
{
    vec2 wind = _GrassGlobalOffset.xy * 2.0;
    vec2 p = place * (_WaveParams.y * 0.25);
    float t = _Time.y * _WaveParams.x * 0.25;
    vec4 waves = Wave(vec4(p.y * 0.53 + p.x * 0.21 - t * 0.23, (p.x - p.y) * 0.37 - t * 0.41, dot(place, vec2(1.7, 2.3)) + t * 3.1, 0.0));
    // The fronts' direction is fixed: if it turned with the wind, they would race far from the origin.
    gust = 0.5 + 0.5 * Wave(vec4(p.x * 0.9 + p.y * 0.45 - t + waves.x * 0.3)).x;
    gust *= gust * (0.65 + 0.35 * waves.y) * dot(wind, wind);
    return (wind * (0.1 + gust) + vec2(wind.x - wind.y, wind.x + wind.y) * (waves.z * _WaveParams.w * (0.2 + 0.4 * gust))) * _WaveParams.z;
}

vec2 Pushed(vec2 place)
{
    vec2 at = place * _GrassGlobalObstacleTexUVParams.xy + _GrassGlobalObstacleTexUVParams.zw;
    vec2 bend = DecodeBend(textureLod(_GrassGlobalObstacleTex, at, 0.0).rgb) * sign(_GrassGlobalObstacleTexUVParams.x);
    return bend * (2.2 + 0.3 * _GrassGlobalObstacleOffset.xy) + normalize(_GrassObstacleProcess.zw + 1e-6) * _GrassObstacleAmplitude;
}

void main()
{
    vec3 root = WorldPosition(vertexPosition - vertexUv.xyz * vertexUv2.z), blade = mat3(ObjectToWorld()) * vertexUv.xyz;
    float gust = 0.0, away = distance(root, _CameraPosition.xyz);
#ifndef PELOR_QUALITY_MID
    // Leaning keeps the blade's length.
    vec2 lean = Wind(root.xz, gust) + Pushed(root.xz);
    blade += (normalize(vec3(lean.x, 1.0, lean.y)) - vec3(0.0, 1.0, 0.0)) * blade.y;
#endif
    // Distant blades are fewer and wider, which also keeps them from flickering.
    vec3 view = -TowardsCamera(root), across = normalize(cross(blade, view) + 1e-6);
    vec3 spread = (across * vertexUv2.x + cross(view, across) * vertexUv2.y) * (0.8 + away * 0.03);
    float grown = clamp((1.0 - away / vertexUv.w) * 4.0, 0.0, 1.0);
    vec3 normal = normalize(mat3(ObjectToWorld()) * vertexNormal);

    // Blades that a gust lays over catch the light.
    vec3 albedo = ToLinearQuickly(vertexColor.rgb * _Color.rgb) * mix(0.85, 0.9 + 0.6 * gust, vertexUv2.z);
    Surface s = Surface(albedo, normal, vec3(0.04), vec3(0.0), 0.1, 1.0);
    float snowedIn = 0.0;
#ifdef WEATHER_SNOW_ON
    // The drifts bury the grass. Between them its tips stand out, withered.
    float drift = Drifts(root.xz).z;
    snowedIn = SnowCover(s, drift);
    grown *= mix(1.0, clamp(2.0 - 3.6 * drift, 0.0, 0.7), snowedIn);
#endif
    vec3 world = root + (blade * vertexUv2.z + spread) * grown;
    PassShadows(world, normal);
    Weather(s, world, 1.0);
    s.albedo = mix(s.albedo, vec3(0.2, 0.17, 0.07), min(snowedIn * (0.35 + vertexUv2.z), 1.0));
    vec3 lit = Light(s, world, Surroundings(s.normal.y) * _GI_FacterForScene);
    shade = mix(_FogLight.rgb, lit + s.emission, FogClearness(world));
    gl_Position = ToClip(world);
}
#else
out vec4 color;
void main() { color = vec4(shade, 1.0); }
#endif
