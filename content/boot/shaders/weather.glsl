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
uniform vec4 _GlobalSnowRange; // x and z: the ramp over how far a surface faces up; y and w: over its brightness
uniform vec4 _GlobalSnowColor; // sRGB; w is the smoothness
uniform vec4 _GlobalSnowSpecColorGloss;
uniform float _GlobalSnowStrength;
#endif
#ifdef SCENE_FLOW_LIGHTING_ON
uniform sampler2D _SceneFlowLightTex;
uniform vec4 _SceneFlowParams; // maps world x and z to the band's texture
#endif

float Ramp(float over, vec2 ramp) { return clamp(over * ramp.x + ramp.y, 0.0, 1.0); }
float Brightness(vec3 c) { return dot(c, vec3(0.2126, 0.7152, 0.0722)); }

// The main light's highlight on water or snow. `shine` is its colour and its power.
vec3 Highlight(vec3 normal, vec3 view, vec4 shine)
{
    return sunlight * shine.rgb * pow(max(dot(normal, normalize(view + _MainLightDirection.xyz)), 1e-4), shine.w);
}

#ifdef WEATHER_RAIN_ON
// Returns the slope of the ripples, and how rough they make the water. Mipmaps average a slope away, but not that.
// Tilings count repeats in 32 metres.
vec3 RainRipples(vec2 place)
{
#ifdef VERTEX
    return vec3(0.0); // they are finer than any mesh
#else
    const vec3 still = vec3(0.5, 0.5, 1.0);
    vec3 sum = still - texture(_RainNormalTexArray, vec3(place * (_RainUVScale.x / 32.0), _RainUVW.x)).xyz;
#ifndef PELOR_QUALITY_MID
    sum += still - texture(_RainNormalTexArray, vec3(place * (_RainUVScale.y / 32.0), _RainUVW.y)).xyz;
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
    float film = min(Ramp(s.normal.y, _RainPercent.xz) * _RainStrengths.x, 1.0) * wet;
    float level = Ramp(s.normal.y, _RainPercent.yw) * wet;
    vec3 ripples = RainRipples(world.xz) * (Gusts(world.xz) * _RainStrengths.y * level);
    // Standing water evens out the ground's own bumps.
    s.normal.xz = s.normal.xz * mix(1.0, _RainStrengths.z, level * step(0.95, s.normal.y)) + ripples.xy * 0.6;
    s.normal = normalize(s.normal);
    s.smoothness = mix(s.smoothness, _RainSmoothness, film);

    vec3 view = normalize(_CameraPosition.xyz - world);
    float edge = 1.0 - clamp(dot(s.normal, view), 0.0, 1.0);
    vec3 sky = _RainGISpecColorPercent.rgb * daylight * (edge * edge * 0.5 + ripples.z * 7.0);
    s.emission += (sky + Highlight(s.normal, view, _RainSpecColorPow) * 0.25) * film;
}
#endif

void Weather(inout Surface s, vec3 world, float share)
{
#ifdef WEATHER_RAIN_ON
    Rain(s, world, min(_GlobalWet * share, 1.0));
#endif
#ifdef WEATHER_SNOW_ON
    float cover = clamp(Ramp(s.normal.y, _GlobalSnowRange.xz) * Ramp(Brightness(s.albedo), _GlobalSnowRange.yw) * _GlobalSnowStrength * share, 0.0, 1.0);
    s.albedo = mix(s.albedo, ToLinearQuickly(_GlobalSnowColor.rgb), cover);
    s.smoothness = mix(s.smoothness, _GlobalSnowColor.w, cover);
    s.emission += Highlight(s.normal, normalize(_CameraPosition.xyz - world), _GlobalSnowSpecColorGloss) * (cover * 0.25);
#endif
#ifdef SCENE_FLOW_LIGHTING_ON
    s.emission += s.albedo * texture(_SceneFlowLightTex, world.xz * _SceneFlowParams.xy + _SceneFlowParams.zw).rgb * share;
#endif
}
