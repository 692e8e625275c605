// Weather on the scene's surfaces; characters are not affected. Each ramp is a scale and an offset.
#ifdef WEATHER_RAIN_ON
uniform vec4 _RainPercent;      // x and z: the ramp of wetness over how far a surface faces up
uniform vec4 _RainPercentColor; // x and y: the ramp of darkening over its brightness
uniform vec4 _RainStrengths;
uniform float _GlobalWet, _RainSmoothness;
#endif
#ifdef WEATHER_SNOW_ON
uniform vec4 _GlobalSnowRange; // x and z: the ramp over how far a surface faces up; y and w: over its brightness
uniform vec4 _GlobalSnowColor; // sRGB; w is the smoothness
uniform float _GlobalSnowStrength;
#endif
#ifdef SCENE_FLOW_LIGHTING_ON
uniform sampler2D _SceneFlowLightTex;
uniform vec4 _SceneFlowParams; // maps world x and z to the band's texture
#endif

float Ramp(float over, vec2 ramp) { return clamp(over * ramp.x + ramp.y, 0.0, 1.0); }
float Brightness(vec3 c) { return dot(c, vec3(0.2126, 0.7152, 0.0722)); }

void Weather(inout Surface s, vec3 world, float share)
{
#ifdef WEATHER_RAIN_ON
    s.smoothness = mix(s.smoothness, _RainSmoothness, clamp(Ramp(s.normal.y, _RainPercent.xz) * _RainStrengths.x * share, 0.0, 1.0));
    s.albedo *= 1.0 - 0.5 * clamp(Ramp(Brightness(s.albedo), _RainPercentColor.xy) * _GlobalWet * share, 0.0, 1.0);
#endif
#ifdef WEATHER_SNOW_ON
    float cover = clamp(Ramp(s.normal.y, _GlobalSnowRange.xz) * Ramp(Brightness(s.albedo), _GlobalSnowRange.yw) * _GlobalSnowStrength * share, 0.0, 1.0);
    s.albedo = mix(s.albedo, ToLinearQuickly(_GlobalSnowColor.rgb), cover);
    s.smoothness = mix(s.smoothness, _GlobalSnowColor.w, cover);
#endif
#ifdef SCENE_FLOW_LIGHTING_ON
    s.emission += s.albedo * texture(_SceneFlowLightTex, world.xz * _SceneFlowParams.xy + _SceneFlowParams.zw).rgb * share;
#endif
}
