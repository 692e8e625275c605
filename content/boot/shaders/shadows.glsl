// The sun's shadows. The shader declares the keywords SUN_SHADOWS and SOFT_SHADOWS, which each draw sets by itself.
#ifdef SUN_SHADOWS
uniform sampler2DShadow _ShadowMap;
uniform mat4 _WorldToSun;     // x and y in units of the world, z as the map holds it
uniform vec4 _ShadowTiles[4]; // from there into the map: shift, scale; and a pixel's size in the world
uniform vec4 _ShadowEnds;     // of each tile, from the camera
uniform vec4 _ShadowParams;   // strength, a pixel's size in the map, pixels along the map, one over the length of the fading
uniform vec4 _ShadowBias;     // towards the light, along the normal
VARY vec3 sunPlace, sunStep;
#endif

#ifdef VERTEX
void PassShadows(vec3 world, vec3 normal)
{
#ifdef SUN_SHADOWS
    sunPlace = (_WorldToSun * vec4(world, 1.0)).xyz;
    // A step off the surface keeps it from shading itself; the flatter the light, the larger.
    float facing = dot(normal, _MainLightDirection.xyz);
    sunStep = mat3(_WorldToSun) * normal * (_ShadowBias.y * sqrt(max(1.0 - facing * facing, 0.0))) - vec3(0.0, 0.0, _ShadowBias.x);
#endif
}
#elif !defined(SUN_SHADOWS)
float SunShadow(float away) { return 1.0; }
#else
// 1 in the sun, 0 in full shadow, for a point this far from the camera.
float SunShadow(float away)
{
    vec4 tile = away < _ShadowEnds.x ? _ShadowTiles[0] : away < _ShadowEnds.y ? _ShadowTiles[1] : away < _ShadowEnds.z ? _ShadowTiles[2] : _ShadowTiles[3];
    vec3 p = sunPlace + sunStep * tile.w;
    p.xy = p.xy * tile.z + tile.xy;
#ifdef SOFT_SHADOWS
    // A tent over three by three pixels, out of four blended reads.
    vec2 at = p.xy * _ShadowParams.z + 0.5, corner = floor(at), f = at - corner;
    vec2 low = 3.0 - 2.0 * f, high = 1.0 + 2.0 * f;
    vec2 a = (corner - 1.5 + (2.0 - f) / low) * _ShadowParams.y, b = (corner + 0.5 + f / high) * _ShadowParams.y;
    float lit = (low.y * (low.x * texture(_ShadowMap, vec3(a, p.z)) + high.x * texture(_ShadowMap, vec3(b.x, a.y, p.z)))
        + high.y * (low.x * texture(_ShadowMap, vec3(a.x, b.y, p.z)) + high.x * texture(_ShadowMap, vec3(b, p.z)))) / 16.0;
#else
    float lit = texture(_ShadowMap, p);
#endif
    return mix(1.0, lit, _ShadowParams.x * clamp((_ShadowEnds.w - away) * _ShadowParams.w, 0.0, 1.0));
}
#endif
