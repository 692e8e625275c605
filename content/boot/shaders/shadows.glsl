// The sun's cascaded shadows. The shader must declare the keywords SUN_SHADOWS and SOFT_SHADOWS, which are set per
// draw.
#ifdef SUN_SHADOWS
uniform sampler2DShadow _ShadowMap;
uniform mat4 _WorldToSun;     // x and y in world units, z as shadow map depth
uniform vec4 _ShadowTiles[4]; // per cascade: offset and scale into the map, and texel size in world units
uniform vec4 _ShadowEnds;     // the far distance of each cascade
uniform vec4 _ShadowParams;   // strength, texel size, resolution, one over the fade distance
uniform vec4 _ShadowBias;     // depth bias, normal bias
VARY vec3 sunPlace, sunStep;
#endif

#ifdef VERTEX
void PassShadows(vec3 world, vec3 normal)
{
#ifdef SUN_SHADOWS
    sunPlace = (_WorldToSun * vec4(world, 1.0)).xyz;
    // The normal bias prevents shadow acne, and grows at grazing angles.
    float facing = dot(normal, _MainLightDirection.xyz);
    sunStep = mat3(_WorldToSun) * normal * (_ShadowBias.y * sqrt(max(1.0 - facing * facing, 0.0))) - vec3(0.0, 0.0, _ShadowBias.x);
#endif
}
#endif

#ifndef SUN_SHADOWS
float SunShadow(float away) { return 1.0; }
#else
// Returns 1 in sunlight and 0 in full shadow, for a point at this distance from the camera.
float SunShadow(float away)
{
    vec4 tile = away < _ShadowEnds.x ? _ShadowTiles[0] : away < _ShadowEnds.y ? _ShadowTiles[1] : away < _ShadowEnds.z ? _ShadowTiles[2] : _ShadowTiles[3];
    vec3 p = sunPlace + sunStep * tile.w;
    p.xy = p.xy * tile.z + tile.xy;
#ifdef SOFT_SHADOWS
    // Two bilinear samples, one texel apart diagonally.
    vec3 aside = vec3(0.5, 0.5, 0.0) * _ShadowParams.y;
    float lit = (texture(_ShadowMap, p + aside) + texture(_ShadowMap, p - aside)) * 0.5;
#else
    float lit = texture(_ShadowMap, p);
#endif
    return mix(1.0, lit, _ShadowParams.x * clamp((_ShadowEnds.w - away) * _ShadowParams.w, 0.0, 1.0));
}
#endif
