#pragma shader "Stage/Sky"
#pragma property color _ZenithColor 0.16 0.36 0.68 1
#pragma property color _HorizonColor 0.68 0.80 0.90 1
#pragma property color _GroundColor 0.42 0.42 0.40 1
#pragma property color _NightZenithColor 0.03 0.06 0.17 1
#pragma property color _NightHorizonColor 0.10 0.16 0.30 1
#pragma property float _Exposure 1.1
#pragma property float _SunSize 0.03
#pragma property float _Clouds 0.45
#pragma keywords WEATHER_SKY_ON
#pragma queue Background
#pragma pass Forward test=LessEqual write=off cull=Off
// A sky with thin clouds, and a sun where the main light stands. An environment adds twilight, a night with moon and
// stars, and the weather.
#include "stage.glsl"
#include "atmosphere.glsl"

uniform mat4 _ClipToWorld;
uniform vec4 _ZenithColor, _HorizonColor, _GroundColor, _NightZenithColor, _NightHorizonColor, _GlobalSceneColor;
uniform float _Exposure, _SunSize, _Clouds, _HaloStrength, _GlobalT2TD2N;
VARY vec3 ray;
flat VARY vec3 zenith, horizon, ground, sun, glow;
flat VARY float darkness, cover, heat;

#ifdef VERTEX
void main()
{
    gl_Position = vec4(vertexPosition.xy, 1.0, 1.0);
    vec4 far = _ClipToWorld * gl_Position, near = _ClipToWorld * vec4(vertexPosition.xy, -1.0, 1.0);
    ray = far.xyz / far.w - near.xyz / near.w;

    float night = _GlobalT2TD2N;
    zenith = ToLinear(mix(_ZenithColor.rgb, _NightZenithColor.rgb, night));
    horizon = ToLinear(mix(_HorizonColor.rgb, _NightHorizonColor.rgb, night));
    ground = ToLinear(_GroundColor.rgb) * _GlobalSceneColor.rgb;
    darkness = smoothstep(0.7, 1.0, night);
    cover = _Clouds - 0.1 * darkness;
    heat = 0.0;

    horizon = mix(horizon, _Twilight.rgb * (1.1 - night) + vec3(0.02, 0.03, 0.06), _Twilight.a * 0.75);
    sun = mix(_MainLightColor.rgb, _Twilight.rgb * 2.5, _Twilight.a) * (1.0 - darkness);
    glow = sun + _MainLightColor.rgb * (0.12 * darkness);
#ifdef WEATHER_SKY_ON
    // Weather that brightens the scene without clouding it is burning sun: it bleaches the sky and burns the clouds away.
    heat = clamp(_GlobalBrightness * 4.0, 0.0, 1.0) * (1.0 - _GlobalSkyChange);
    zenith = mix(zenith, vec3(0.16, 0.42, 0.8) * _GlobalSceneColor.rgb, heat);
    horizon = mix(horizon, vec3(1.1, 0.92, 0.55) * _GlobalSceneColor.rgb, heat);
    glow *= 1.0 + 3.0 * heat;
    cover -= heat;
#endif
}
#else
out vec4 color;

// An integer hash, so that the clouds are the same on every driver.
vec4 Hash(vec2 cell)
{
    uvec2 p = uvec2(ivec2(cell));
    uvec4 h = (p.x * 0x9E3779B1u + p.y * 0x85EBCA77u) + uvec4(0u, 0x9E3779B1u, 0x85EBCA77u, 0x24234428u);
    h = (h ^ h >> 15) * 0x2C1B3C6Du;
    return vec4(ivec4(h >> 8)) / 16777216.0;
}

float Noise(vec2 p)
{
    vec2 i = floor(p), f = fract(p);
    f = f * f * (3.0 - 2.0 * f);
    vec4 corners = Hash(i);
    vec2 sides = mix(corners.xz, corners.yw, f.x);
    return mix(sides.x, sides.y, f.y);
}

// Returns the thickness of the clouds in a direction, from 0 to 1.
float Clouds(vec3 d)
{
    vec2 p = d.xz / (max(d.y, 0.0) + 0.12) * 1.6 + _Time.y * 0.004;
    return Noise(p) * 0.52 + Noise(p * 2.1 + 7.0) * 0.3 + Noise(p * 4.7 + 3.0) * 0.18;
}

// Each cell of a grid over the sky has one star; most of them are too faint to see.
float Stars(vec3 d)
{
    vec2 p = d.xz / (1.0 + abs(d.y)) * 70.0;
    vec4 star = Hash(floor(p));
    vec2 offset = fract(p) - 0.2 - 0.6 * star.xw;
    float magnitude = star.y * star.z;
    return max(1.0 - dot(offset, offset) * 130.0, 0.0) * magnitude * magnitude * magnitude * 3.0;
}

// Returns the brightness of the shafts of light that fan out from a burning sun. They reach all across the sky, so they
// show even while the sun is out of view.
float Shafts(vec3 d)
{
    vec3 side = normalize(cross(_MainLightDirection.xyz, vec3(0.0, 1.0, 0.0)) + 1e-5);
    vec2 around = normalize(vec2(dot(d, side), dot(d, cross(side, _MainLightDirection.xyz))) + 1e-5);
    return smoothstep(0.35, 1.0, Noise(around * 9.0 + _Time.y * 0.1)) * smoothstep(0.0, 0.4, d.y);
}

// The main light is the sun by day and the moon at night.
vec3 Disc(vec3 d, float towards)
{
    float size = max(_SunSize, 1e-4), radius2 = (1.0 - towards) * 2.0 / (size * size);
    vec3 offset = (d - _MainLightDirection.xyz) / size;
    vec2 seas = abs(fract(offset.y * vec2(0.55, -0.9) + (offset.x + offset.z) * vec2(0.7, 0.5) + 0.15) - 0.5);
    vec3 moon = vec3(0.95, 1.0, 1.1) * (1.15 - 0.5 * smoothstep(0.35, 0.8, seas.x + seas.y));
    return sun * (14.0 * (1.0 - smoothstep(0.4, 1.0, radius2))) + moon * (darkness * (1.0 - smoothstep(0.88, 1.0, radius2)));
}

void main()
{
    vec3 d = normalize(ray);
    float low = 1.0 - max(d.y, 0.0), towards = max(dot(d, _MainLightDirection.xyz), 0.0);
    float halo = towards * towards;
    halo *= halo;
    halo *= halo;
    vec3 c = mix(zenith, horizon, low * low * low * sqrt(low));
    c += glow * ((0.10 * halo + 0.25 * pow(halo, 12.0)) * (0.35 + 0.65 * low) * _HaloStrength);
    c += Stars(d) * darkness;
    float clouds = Clouds(d), aboveHaze = smoothstep(0.02, 0.2, d.y);
    c = mix(c, horizon * 0.75 + glow * (0.22 + 0.3 * halo), smoothstep(1.0 - cover, 1.25 - cover, clouds) * aboveHaze * 0.85);
    c = mix(c, ground, smoothstep(0.0, 0.25, -d.y));
    c = (c + Disc(d, towards)) * _Exposure;
#ifdef WEATHER_SKY_ON
    c += vec3(0.5, 0.38, 0.2) * (Shafts(d) * heat);
    // A closed layer of clouds in the colour of the weather's fog, darker where it is thick.
    vec3 overcast = (_GlobalFogParams.x == 0.0 ? vec3(horizon.g * 0.6) : _FogLight.rgb) * (mix(1.0, 1.75 - 1.9 * clouds, aboveHaze) + 0.4 * halo);
    c = mix(c, overcast, clamp(_GlobalSkyChange * 1.8 + clouds - 1.0, 0.0, 0.8) * 1.25 * min(_GlobalSkyChange * 8.0, 1.0));
#endif
    // With fog on, the horizon fades to the fog colour.
    float fog = _GlobalFogParams.x == 0.0 ? 0.0 : exp2(-max(d.y, 0.0) * max(_GlobalSkyParams.x, 5000.0) / max(_GlobalSkyParams.y, 500.0));
    color = vec4(mix(c, _FogLight.rgb, fog), 1.0);
}
#endif
