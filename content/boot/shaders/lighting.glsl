// Surface lighting: the sun with its shadows, nearby lights, ambient light and reflections.
#include "atmosphere.glsl"
#include "shadows.glsl"

// The main light, and the environment's tint of all other light but that of lamps; the strength of reflections, as a
// scale for the share in sunlight and an offset; how far the night takes colours away, and how far a fill light lifts
// shadows. Characters have an environment of their own.
#ifdef USES_Character
flat VARY vec3 sunlight, daylight;
flat VARY vec2 reflections, softening;
#else
uniform vec4 _SceneSunlight, _SceneDaylight, _SceneReflections;
vec3 sunlight = _SceneSunlight.rgb, daylight = _SceneDaylight.rgb;
vec2 reflections = _SceneReflections.xy, softening = _SceneReflections.zw;
#endif

// A shader whose triangles are only a few pixels wide defines VERTEX_LIT, and lights in its vertex stage.
#if defined(FRAGMENT) || defined(VERTEX_LIT)
uniform float _SunShare, _ReflectionIntensity;
uniform vec4 _ShadowColor; // linear: the sunlight that shadows let through

struct Surface { vec3 albedo, normal, specular, emission; float smoothness, occlusion; };

// Returns the diffuse and specular contribution of one light.
vec3 Reflect(Surface s, vec3 view, vec3 towards, vec3 light)
{
    vec3 halfway = towards + view;
    float length2 = max(dot(halfway, halfway), 1e-4), along = max(dot(s.normal, halfway), 0.0);
    float rough = max((1.0 - s.smoothness) * (1.0 - s.smoothness), 0.002), r2 = rough * rough;
    // Multiplied by length2, which saves a division here.
    float d = along * along * (r2 - 1.0) + 1.00001 * length2;
#ifdef PELOR_QUALITY_MID
    float grazing = 1.0;
#else
    float grazing = max(0.1, length2 * 0.25);
#endif
    float shine = r2 * length2 * length2 / (d * d * grazing * (rough * 4.0 + 2.0));
    return (s.albedo + s.specular * min(shine, 64.0)) * light * max(dot(s.normal, towards), 0.0);
}

#ifdef LIGHT_PICTURES
uniform sampler2D _LightPictures; // four by four pictures of 240 x 240 texels, each with a margin of 8
uniform mat4 _PictureMatrices[16]; // the last one is the sun's
uniform float _SunPicture;

// Returns what a light's picture lets through. `tile` is its place, counted from 1, or 0 if the light has none.
vec3 Projected(float tile, uint light, vec3 world, float facing)
{
    mat4 onto = _PictureMatrices[light];
    vec4 at = onto * vec4((world - _CameraPosition.xyz) * 0.125, 1.0);
    // The size of a pixel, in texels. On a surface at a grazing angle, this is between its width and its length.
    float away = mix(distance(_CameraPosition.xyz, world), 1.0, _OrthographicView.w);
    vec3 across = vec3(onto[0].x, onto[1].x, onto[2].x) - 0.5 * vec3(onto[0].w, onto[1].w, onto[2].w);
    float texels = 64.0 * length(across / at.w) * away * _ScreenSize.w / (_ViewToClip[1].y * sqrt(max(abs(facing), 0.02)));
    float level = clamp(log2(texels), 0.0, 8.0), edge = exp2(ceil(level)) / 512.0;
    vec2 place = clamp(fract(at.xy / at.w) * 0.9375 + 0.03125, edge, 1.0 - edge), corner = vec2(mod(tile - 1.0, 4.0), floor((tile - 1.0) * 0.25));
    return tile > 0.5 ? textureLod(_LightPictures, (corner + place) * 0.25, level).rgb : vec3(1.0);
}
#else
#define Projected(tile, light, world, facing) 1.0
#endif

#ifdef NEAR_LIGHTS
uniform uint _NearLights; // four bits per light: its index plus one
uniform vec4 _LightColors[15], _LightCones[15], _LightMasks[15];
uniform mat4 _LightMatrices[15];

vec3 NearLights(Surface s, vec3 view, vec3 world)
{
    vec3 result = vec3(0.0), place = (world - _CameraPosition.xyz) * 0.125;
    uint left = _NearLights;
    do
    {
        // Skip the lights that are out of reach: most of those that reach a large object do not reach this point of it.
        // What is found has variables of its own, set just before the break. The software driver goes on changing others
        // in a pixel that has left the loop, for as long as its neighbours search.
        uint i = 0u;
        vec3 o = vec3(1.0);
        float far = 1.0;
        do
        {
            uint next = (left & 15u) - 1u;
            left >>= 4;
            vec3 offset = (_LightMatrices[next] * vec4(place, 1.0)).xyz;
            float share = dot(offset, offset) * (_LightMasks[next].y * _LightMasks[next].y);
            if (share < 1.0)
            {
                i = next;
                o = offset;
                far = share;
                break;
            }
        } while (left != 0u);
        vec3 towards = o * inversesqrt(dot(o, o) + 1e-12);
        float cone = clamp(dot(towards, _LightCones[i].xyz) + _LightCones[i].w, 0.0, 1.0), fall = (1.0 - far) * (1.0 - far) / (1.0 + _LightMasks[i].z * far);
        result += Reflect(s, view, towards, _LightColors[i].rgb * (fall * cone * cone) * Projected(_LightMasks[i].w, i, world, dot(s.normal, view)));
    } while (left != 0u);
    return result;
}
#endif

#ifdef REFLECTION_PICTURE
uniform samplerCube _ReflectionPicture;

// Returns what a surface mirrors, the more blurred the rougher it is.
vec3 Mirrored(Surface s, vec3 view, float facing)
{
    float levels = log2(float(textureSize(_ReflectionPicture, 0).x));
    return textureLod(_ReflectionPicture, 2.0 * facing * s.normal - view, (1.0 - s.smoothness) * levels).rgb;
}
#else
vec3 Mirrored(Surface s, vec3 view, float facing) { return Surroundings(2.0 * facing * s.normal.y - view.y); }
#endif

// `around` is the indirect light, ambient or from a lightmap. The result is tinted by the environment, and does not
// include emission.
vec3 Light(Surface s, vec3 world, vec3 around)
{
    float away = distance(_CameraPosition.xyz, world);
    vec3 view = TowardsCamera(world);
    vec3 result = vec3(0.0);
#ifdef NEAR_LIGHTS
    result += NearLights(s, view, world);
#endif
    float inSun = mix(SunShadow(away), 1.0, softening.y) * _SunShare;
#ifdef SUN_SHADOWS
    vec3 sun = sunlight * mix(_ShadowColor.rgb * _SunShare, vec3(1.0), inSun);
#else
    vec3 sun = sunlight * inSun;
#endif
    s.albedo = mix(s.albedo, vec3(dot(s.albedo, vec3(0.3, 0.59, 0.11))), softening.x);
    result += Reflect(s, view, _MainLightDirection.xyz, sun * Projected(_SunPicture, 15u, world, dot(s.normal, view)));
    float facing = dot(s.normal, view), edge = 1.0 - max(facing, 0.0);
    edge *= edge * edge * edge * edge;
    vec3 mirrored = mix(Mirrored(s, view, facing), around, (1.0 - s.smoothness) * (1.0 - s.smoothness));
    mirrored *= mix(s.specular, max(vec3(s.smoothness), s.specular), edge) * (_ReflectionIntensity * (0.4 + 0.6 * s.smoothness));
    return result + (s.albedo * around + mirrored * (reflections.x * inSun + reflections.y)) * daylight * s.occlusion;
}
#endif
