// Fog and ambient light. Distant surfaces fade to the fog colour, as does the sky's horizon.
uniform vec4 _GlobalFogColor; // sRGB
uniform vec4 _GlobalFogParams; // x and z: scale and shift along the distance; y and w: the same over the height
uniform vec4 _GlobalSkyParams;
uniform vec4 _AmbientSky, _AmbientEquator, _AmbientGround; // linear
uniform vec4 _MainLightColor, _MainLightDirection; // linear; towards the light
uniform float _GlobalBrightness, _GlobalSkyChange, _GlobalT2CD2N;
uniform float _GlobalHasMainLight; // 1 while an environment writes the main light's colours
uniform vec4 _GlobalTwilight;      // the sRGB colour of dawn or dusk, and its strength; scripts may set it
flat VARY vec3 fogColor; // linear

// Returns the linear colour of twilight and its strength, which clouds take away.
vec4 Twilight() { return vec4(ToLinear(_GlobalTwilight.rgb), _GlobalTwilight.a * _GlobalHasMainLight * (1.0 - _GlobalSkyChange)); }

// Returns how much of a surface's own colour reaches the camera through the fog, from 0 to 1.
float FogClearness(vec3 world)
{
    float thick = max(0.0, -(distance(_CameraPosition.xyz, world) * _GlobalFogParams.x + _GlobalFogParams.z));
    float height = exp2(-max(0.0, world.y) * _GlobalFogParams.y - _GlobalFogParams.w);
    return exp2(-thick * thick * height);
}

#ifdef VERTEX
void PassFog()
{
    // A weather has one fog colour for day and night, so the night darkens it here. Lightning lights it up.
    vec3 night = 1.0 - vec3(1.1, 1.03, 0.85) * (_GlobalT2CD2N * _GlobalSkyChange);
    float lightning = max(_GlobalBrightness, 0.0) * _GlobalSkyChange;
    vec4 twilight = Twilight();
    fogColor = ToLinear(_GlobalFogColor.rgb) * (night * night + lightning);
    fogColor = mix(fogColor, (twilight.rgb + vec3(0.1, 0.1, 0.22)) * (dot(fogColor, vec3(0.3)) + 0.15), twilight.a * 0.85);
}
#else
vec3 ApplyFog(vec3 color, vec3 world) { return mix(fogColor, color, FogClearness(world)); }
#endif

// Returns the ambient light from a direction with the given y component.
vec3 Surroundings(float up) { return mix(_AmbientEquator.rgb, up > 0.0 ? _AmbientSky.rgb : _AmbientGround.rgb, sqrt(abs(up))); }
