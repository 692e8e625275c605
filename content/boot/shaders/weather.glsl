// Weather on the scene's surfaces; characters are not affected. Each ramp is a scale and an offset.
#ifdef WEATHER_RAIN_ON
uniform vec4 _RainPercent;      // the ramps of shine (x, z) and of ripples (y, w) over how far a surface faces up
uniform vec4 _RainPercentColor; // x and y: the ramp of darkening over its brightness
uniform vec4 _RainStrengths;    // of the shine, of the ripples, and of the surface's own bumps
uniform vec4 _RainSpecColorPow, _RainGISpecColorPercent;
uniform vec4 _RainUVScale, _RainUVW; // x and y: the tiling and the frame of two sizes of ripples
uniform vec4 _RainNoiseUVScaleAdd;   // the tiling and the offset of gusts
uniform sampler2DArray _RainNormalTexArray;
uniform float _GlobalWet, _RainSmoothness;
#endif
#ifdef WEATHER_SNOW_ON
uniform vec4 _GlobalSnowRange; // x and z: the ramp over how far a surface faces up; y and w: over how late snow settles
uniform vec4 _GlobalSnowColor; // used as linear; w is the smoothness
uniform vec4 _GlobalSnowSpecColorGloss;
uniform float _GlobalSnowStrength;
#endif
#ifdef SCENE_FLOW_LIGHTING_ON
uniform sampler2D _SceneFlowLightTex;
uniform vec4 _SceneFlowParams; // maps world x and z to the band's texture
#endif

float Ramp(float over, vec2 ramp) { return clamp(over * ramp.x + ramp.y, 0.0, 1.0); }
float Brightness(vec3 c) { return dot(c, vec3(0.2126, 0.7152, 0.0722)); }

// A cheap sine-like wave with a period of 1.
vec4 Wave(vec4 x)
{
    x = fract(x) * 2.0 - 1.0;
    return 4.0 * x * (1.0 - abs(x));
}

// The main light's highlight on water or snow. `shine` is its colour and its power.
vec3 Highlight(vec3 normal, vec3 view, vec4 shine)
{
    return sunlight * shine.rgb * pow(max(dot(normal, normalize(view + _MainLightDirection.xyz)), 1e-4), shine.w);
}

#ifdef WEATHER_RAIN_ON
// Returns how far a normal of the flip-book is from flat. A missing flip-book is plain grey, which is no normal at all.
// Its frame depends on the place, so that neighbouring repeats differ.
vec3 RippleLayer(vec2 place, float tiling, float frame)
{
    place *= tiling / 32.0;
    frame = fract(frame / max(_RainUVW.z, 1.0) + dot(place, vec2(0.17, 0.27))) * _RainUVW.z;
    vec3 normal = texture(_RainNormalTexArray, vec3(place, frame)).xyz;
    return (vec3(0.5, 0.5, 1.0) - normal) * step(0.52, normal.z);
}

// Returns the slope of the ripples, and how rough they make the water. Mipmaps average a slope away, but not that.
// Tilings count repeats in 32 metres.
vec3 RainRipples(vec2 place)
{
#ifdef VERTEX
    return vec3(0.0); // they are finer than any mesh
#else
    vec3 sum = RippleLayer(place, _RainUVScale.x, _RainUVW.x);
#ifndef PELOR_QUALITY_MID
    sum += RippleLayer(place, _RainUVScale.y, _RainUVW.y);
#endif
    return vec3(-sum.xy, min(sum.z, 0.25));
#endif
}

float Gusts(vec2 place)
{
    vec2 wave = abs(fract(place * (_RainNoiseUVScaleAdd.x / 32.0) + _RainNoiseUVScaleAdd.yz) - 0.5);
    return 0.6 + wave.x + wave.y;
}

// The keyword can outlast the rain, so everything here is scaled by `wet`.
void Rain(inout Surface s, vec3 world, float wet)
{
    s.albedo *= 1.0 - 0.5 * Ramp(Brightness(s.albedo), _RainPercentColor.xy) * wet;
    // Green surfaces are taken for lawns and leaves, on which little water stands.
    wet *= 1.0 - 0.85 * clamp(4.0 - 4.0 * max(s.albedo.r, s.albedo.b) / max(s.albedo.g, 1e-4), 0.0, 1.0);
    float film = min(Ramp(s.normal.y, _RainPercent.xz) * _RainStrengths.x, 1.0) * wet;
    float level = Ramp(s.normal.y, _RainPercent.yw) * wet;
    vec3 ripples = RainRipples(world.xz) * (Gusts(world.xz) * _RainStrengths.y * level);
    // Standing water evens out the ground's own bumps.
    s.normal.xz = s.normal.xz * mix(1.0, _RainStrengths.z, level * step(0.95, s.normal.y)) + ripples.xy * 0.6;
    s.normal = normalize(s.normal);
    s.smoothness = mix(s.smoothness, _RainSmoothness, film);

    vec3 view = TowardsCamera(world);
    float edge = 1.0 - clamp(dot(s.normal, view), 0.0, 1.0);
    vec3 sky = _RainGISpecColorPercent.rgb * daylight * (edge * edge * 0.5 + ripples.z * 5.0);
    s.emission += (sky + Highlight(s.normal, view, _RainSpecColorPow) * 0.25) * film;
}
#endif

#ifdef WEATHER_SNOW_ON
// Returns the slope of the snowdrifts, and their height from 0 to 1. Long waves bend the short ones, which hides their pattern.
vec3 Drifts(vec2 place)
{
    const vec4 alongX = vec4(0.071, -0.113, 0.23, 0.41), alongZ = vec4(0.097, 0.059, -0.31, 0.27);
    vec4 phase = alongX * place.x + alongZ * place.y;
    phase += Wave(phase * 0.43).yxxy * vec4(0.2, 0.2, 0.5, 0.7);
    vec4 slope = Wave(phase + 0.25);
    return vec3(dot(slope, alongX), dot(slope, alongZ), 0.5 + dot(Wave(phase), vec4(0.18, 0.16, 0.1, 0.06)));
}

// Snow settles first in drifts and on dark surfaces. The weights fit the default ramp, which in full snowfall runs
// from 0.094 to 0.144.
float SnowCover(Surface s, float drift)
{
    float lateness = 0.03 * Brightness(s.albedo) + 0.09 * (1.0 - drift);
    return clamp(Ramp(s.normal.y, _GlobalSnowRange.xz) * Ramp(lateness, _GlobalSnowRange.yw) * _GlobalSnowStrength, 0.0, 1.0);
}

void Snow(inout Surface s, vec3 world, float share)
{
    vec3 drifts = Drifts(world.xz);
    float cover = SnowCover(s, drifts.z) * share;
    // Hollows are a little bluer, which shows the drifts even under a closed sky.
    s.albedo = mix(s.albedo, _GlobalSnowColor.rgb * mix(vec3(0.72, 0.79, 0.9), vec3(1.06), drifts.z), cover);
    s.normal = normalize(s.normal - vec3(drifts.x, 0.0, drifts.y) * (cover * 0.22));
    s.smoothness = mix(s.smoothness, _GlobalSnowColor.w, cover);
    s.emission += Highlight(s.normal, TowardsCamera(world), _GlobalSnowSpecColorGloss) * (cover * 0.25);
}
#endif

void Weather(inout Surface s, vec3 world, float share)
{
#ifdef WEATHER_RAIN_ON
    Rain(s, world, min(_GlobalWet * share, 1.0));
#endif
#ifdef WEATHER_SNOW_ON
    Snow(s, world, share);
#endif
#ifdef SCENE_FLOW_LIGHTING_ON
    s.emission += s.albedo * texture(_SceneFlowLightTex, world.xz * _SceneFlowParams.xy + _SceneFlowParams.zw).rgb * share;
#endif
}
