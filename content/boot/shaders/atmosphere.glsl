// Sky and fog, which belong together: the distance takes on the colour of the horizon.
uniform vec4 _GlobalFogColor; // as authored
uniform vec4 _GlobalFogParams; // x and z: scale and shift along the distance; y and w: the same over the height
uniform vec4 _GlobalSkyParams;
uniform vec4 _AmbientSky, _AmbientEquator, _AmbientGround; // linear
uniform vec4 _MainLightColor, _MainLightDirection; // linear; towards the light

// The share of a surface's light that reaches the eye through the fog.
float FogTransmittance(vec3 world)
{
    float thick = max(0.0, -(distance(world, _CameraPosition.xyz) * _GlobalFogParams.x + _GlobalFogParams.z));
    float height = exp2(-max(0.0, world.y) * _GlobalFogParams.y - _GlobalFogParams.w);
    return exp2(-thick * thick * height);
}

vec3 ApplyFog(vec3 color, vec3 world) { return mix(ToLinear(_GlobalFogColor.rgb), color, FogTransmittance(world)); }

// Light that comes from a direction when nothing stands there.
vec3 Surroundings(vec3 direction)
{
    float up = direction.y;
    return up > 0.0 ? mix(_AmbientEquator.rgb, _AmbientSky.rgb, sqrt(up)) : mix(_AmbientEquator.rgb, _AmbientGround.rgb, sqrt(-up));
}
