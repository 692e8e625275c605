// Fog and ambient light. Distant surfaces fade to the fog colour, as does the sky's horizon.
uniform vec4 _GlobalFogColor; // sRGB
uniform vec4 _GlobalFogParams; // x and z: scale and shift along the distance; y and w: the same over the height
uniform vec4 _GlobalSkyParams;
uniform vec4 _AmbientSky, _AmbientEquator, _AmbientGround; // linear
uniform vec4 _MainLightColor, _MainLightDirection; // linear; towards the light
flat VARY vec3 fogColor; // linear

// Returns how much of a surface's own colour reaches the camera through the fog, from 0 to 1.
float FogClearness(vec3 world)
{
    float thick = max(0.0, -(distance(_CameraPosition.xyz, world) * _GlobalFogParams.x + _GlobalFogParams.z));
    float height = exp2(-max(0.0, world.y) * _GlobalFogParams.y - _GlobalFogParams.w);
    return exp2(-thick * thick * height);
}

#ifdef VERTEX
void PassFog() { fogColor = ToLinear(_GlobalFogColor.rgb); }
#else
vec3 ApplyFog(vec3 color, vec3 world) { return mix(fogColor, color, FogClearness(world)); }
#endif

// Returns the ambient light from a direction with the given y component.
vec3 Surroundings(float up) { return mix(_AmbientEquator.rgb, up > 0.0 ? _AmbientSky.rgb : _AmbientGround.rgb, sqrt(abs(up))); }
