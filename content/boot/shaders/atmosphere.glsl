// Fog and ambient light. Distant surfaces fade to the fog colour, as does the sky's horizon.
uniform vec4 _GlobalFogParams; // x and z: scale and shift along the distance; y and w: the same over the height
uniform vec4 _GlobalSkyParams;
uniform vec4 _AmbientSky, _AmbientEquator, _AmbientGround; // linear
uniform vec4 _MainLightColor, _MainLightDirection; // linear; towards the light
uniform float _GlobalBrightness, _GlobalSkyChange, _GlobalT2CD2N;
uniform float _GlobalHasMainLight; // 1 while an environment writes the main light's colours
uniform vec4 _FogLight; // the fog's linear colour, as the time of day and the weather light it
uniform vec4 _Twilight; // the linear colour of dawn or dusk, and its strength, which clouds take away

// Returns how much of a surface's own colour reaches the camera through the fog, from 0 to 1.
float FogClearness(vec3 world)
{
    float thick = max(0.0, -(distance(_CameraPosition.xyz, world) * _GlobalFogParams.x + _GlobalFogParams.z));
    float height = exp2(-max(0.0, world.y) * _GlobalFogParams.y - _GlobalFogParams.w);
    return exp2(-thick * thick * height);
}

#ifdef FRAGMENT
vec3 ApplyFog(vec3 color, vec3 world) { return mix(_FogLight.rgb, color, FogClearness(world)); }
#endif

// Returns the ambient light from a direction with the given y component.
vec3 Surroundings(float up) { return mix(_AmbientEquator.rgb, up > 0.0 ? _AmbientSky.rgb : _AmbientGround.rgb, sqrt(abs(up))); }
