#pragma shader "Stage/Water"
#pragma property color _ShallowColor 0.16 0.66 0.64 1
#pragma property color _DeepColor 0.03 0.31 0.48 1
#pragma property color _FoamColor 0.95 0.98 0.97 0.5
#pragma property float _Clearness 0.8
#pragma property float _RippleSize 1
#pragma property float _RippleStrength 1
#pragma property vector _Flow 0 0 0 0
#pragma property vector _LightDir 0 1 0 0
#pragma property vector _LightColor 0 0 0 0
#pragma property texture _RefractionTex black
#pragma property float _Editor 0
#pragma tag RenderType Transparent
#pragma queue 2900
#pragma keywords RefractionOn RefractionOff PELOR_QUALITY_MID WEATHER_RAIN_ON SCENE_FLOW_LIGHTING_ON
#pragma keywords SUN_SHADOWS NEAR_LIGHTS LIGHT_PICTURES REFLECTION_PICTURE
#pragma pass Forward blend=premultiplied write=off
// Level water with ripples, the sky's reflection, glints and foam along the shore. The u of a vertex is the depth
// there in metres, so no depth texture is needed.
#include "stage.glsl"
#include "lighting.glsl"

uniform vec4 _ShallowColor, _DeepColor, _FoamColor;
uniform vec4 _Flow; // metres a second along x and z
uniform vec4 _LightDir; // towards the water's own light or, if w is 1, its position
uniform vec4 _LightColor; // sRGB; black if the water has no light of its own
uniform mat4 _LightMatrix; // scales by one over that light's range
uniform float _Clearness, _RippleSize, _RippleStrength, _GI_FacterForScene;
VARY vec3 world, glintFrom, glintColor;
VARY float depth;
flat VARY vec3 shallow, deep, foamColor;

#ifdef VERTEX
void main()
{
    world = WorldPosition(vertexPosition);
    depth = vertexUv.x;
    shallow = ToLinearQuickly(_ShallowColor.rgb);
    deep = ToLinearQuickly(_DeepColor.rgb);
    // Under a closed sky, water loses its colour and its glints.
    shallow = mix(shallow, shallow.ggg * vec3(0.35, 0.5, 0.55), 0.7 * _GlobalSkyChange);
    deep = mix(deep, deep.ggg * vec3(0.5, 0.7, 0.9), 0.7 * _GlobalSkyChange);
    foamColor = ToLinearQuickly(_FoamColor.rgb);
    vec3 towards = _LightDir.xyz - world * _LightDir.w;
    float fall = max(1.0 - length(towards) * _LightMatrix[0][0] * _LightDir.w, 0.0);
    bool hasOwn = dot(_LightColor.rgb, vec3(1.0)) > 0.0;
    glintFrom = hasOwn ? normalize(towards) : _MainLightDirection.xyz;
    glintColor = hasOwn ? ToLinearQuickly(_LightColor.rgb) * fall : _MainLightColor.rgb * (1.0 - _GlobalSkyChange);
    PassShadows(world, vec3(0.0, 1.0, 0.0));
    gl_Position = ToClip(world);
}
#else
#include "weather.glsl"
uniform sampler2D _RefractionTex;
out vec4 color;

// Returns the slope of the surface. Long waves bend the short ones, which hides their pattern; those fade with the
// distance, where they would flicker. `net` is the pattern of light that they focus on the bed.
vec2 Ripples(float away, out float net)
{
    const vec4 longX = vec4(0.171, -0.093, 0.283, 0.047), longZ = vec4(0.067, 0.219, -0.187, 0.389);
    const vec4 shortX = vec4(0.83, -0.61, 1.37, -0.29), shortZ = vec4(0.47, 0.97, -0.71, -1.79);
    vec2 p = (world.xz - _Flow.xy * _Time.y) / max(_RippleSize, 1e-3);
    vec4 swell = Wave(longX * p.x + longZ * p.y - _Time.y * vec4(0.17, 0.21, 0.26, 0.31));
    vec4 chop = Wave(shortX * p.x + shortZ * p.y - _Time.y * vec4(0.43, 0.51, 0.62, 0.71) + swell.yzwx * 0.3 + swell.wxyz * 0.2);
    vec2 lines = max(1.0 - abs(chop.xy + chop.zw * 0.6), 0.0);
    net = dot(lines * lines, lines * lines);
    vec2 slope = vec2(dot(swell, longX), dot(swell, longZ)) * 0.06 + vec2(dot(chop, shortX), dot(chop, shortZ)) * 0.028;
    return slope * (_RippleStrength / (1.0 + away * away * 0.0006));
}

#ifdef REFLECTION_PICTURE
vec3 Sky(vec3 d) { return texture(_ReflectionPicture, vec3(d.x, abs(d.y), d.z)).rgb * daylight; }
#else
// Returns the sky in a direction: the fog's colour at the horizon, the ambient light's above, and a hint of clouds.
vec3 Sky(vec3 d)
{
    float up = abs(d.y);
    vec2 p = d.xz / (up + 0.25);
    vec4 bands = Wave(p.x * vec4(0.31, -0.23, 0.57, 0.11) + p.y * vec4(0.17, 0.43, -0.37, 0.83) + _Time.y * 0.004);
    vec3 above = _AmbientSky.rgb * _GI_FacterForScene * daylight;
    vec3 horizon = _GlobalFogParams.x == 0.0 ? above * 1.5 : _FogLight.rgb;
    float cloud = smoothstep(0.1, 0.7, dot(bands, vec4(0.35, 0.3, 0.2, 0.15)));
    return mix(horizon, above, min(up * 3.0, 1.0) * (1.0 - cloud) * (1.0 - _GlobalSkyChange)) * (1.0 + 0.25 * cloud);
}
#endif

void main()
{
    float away = distance(_CameraPosition.xyz, world);
    vec3 view = TowardsCamera(world);
    float net;
    vec2 slope = Ripples(away, net);
    float clearness = max(_Clearness, 1e-3);
    float under = max(depth, 0.0), murk = 1.0 - exp2(-under * (1.3 + 0.4 / max(view.y, 0.25)) / clearness);

    // Lines of foam run up the shore and break apart on the ripples.
    float shore = max(1.0 - under * 3.0, 0.0);
    float surf = Wave(vec4(under * 6.0 + _Time.y * 0.22 + (slope.x + slope.y) * 1.5)).x;
    float foam = smoothstep(0.55, 0.8, shore * (0.75 + 0.35 * surf) + slope.x * 1.5 * shore) * _FoamColor.a;

    vec3 tint = mix(shallow, deep, under / (under + clearness) * murk) + net * (0.3 - 0.22 * _GlobalSkyChange) * (1.0 - murk) / (1.0 + away * away * 0.003);
    tint *= 1.0 + dot(slope, _MainLightDirection.xz) * 1.5;
    Surface s = Surface(mix(tint, foamColor, foam), normalize(vec3(slope.x, 1.0, slope.y)), vec3(0.0), vec3(0.0), 0.0, 1.0);
    vec3 albedo = s.albedo;
    Weather(s, world, 1.0);
    s = Surface(albedo, s.normal, vec3(0.0), s.emission, 0.0, 1.0); // water gets no wetter
    vec3 body = Light(s, world, _AmbientSky.rgb * _GI_FacterForScene) + s.emission;

    vec3 mirrored = reflect(-view, s.normal);
    float edge = 1.0 - clamp(dot(s.normal, view), 0.0, 1.0);
    float mirror = (0.03 + 0.7 * edge * edge * edge * edge) * (1.0 - foam);
    float towards = max(dot(mirrored, glintFrom), 0.0);
    float glint = (2.0 * smoothstep(0.9975, 1.0, towards) + 0.002 / (1.012 - towards)) * SunShadow(away);

    // Premultiplied: the water's own colour covers the bed as it gets deeper, and the reflection covers both.
    float cover = max(mix(0.15, 1.0, murk), foam);
    vec4 water = mix(vec4(body * cover, cover), vec4(Sky(mirrored), 1.0), mirror);
    water.rgb += glintColor * daylight * glint * Projected(_SunPicture, 15u, world, 1.0);
    water.rgb = mix(_FogLight.rgb * water.a, water.rgb, FogClearness(world));
#ifdef RefractionOn
    vec2 behind = gl_FragCoord.xy * _ScreenSize.zw + slope * (min(under, 1.0) * 1.5 / (away + 2.0));
    water = vec4(water.rgb + texture(_RefractionTex, behind).rgb * (1.0 - water.a), 1.0);
#endif
    color = water * clamp(depth * 40.0, 0.0, 1.0);
}
#endif
