// Light on a surface: the sun with its shadows, nearby lights, the sky and what the surface mirrors.
#include "atmosphere.glsl"
uniform sampler2DShadow _ShadowMap;
uniform mat4 _ShadowMatrices[4];
uniform vec4 _ShadowSpheres[4]; // centre, radius squared
uniform vec4 _ShadowTexels;     // a pixel's size in the world
uniform vec4 _ShadowParams;     // strength, a pixel's size in the map, soft, distance
uniform float _LightCount;
uniform vec4 _LightColors[8], _LightCones[8], _LightMasks[8];
uniform mat4 _LightMatrices[8];
uniform float _ReflectionIntensity;
uniform vec4 _ObjectLight; // has a lightmap, is out of the sun's shadows
uniform sampler2D _Lightmap;
uniform vec4 _Lightmap_ST;

#ifdef POINT_LIGHT_SIMULATION
uniform vec4 _PLColor, _PLAngleAtten;
uniform mat4 _PLOffsetTrans;
#endif

struct Surface { vec3 albedo, normal, specular, emission; float smoothness, occlusion; };

// 1 in the sun, 0 in full shadow.
float SunShadow(vec3 world, vec3 normal)
{
    if (_ShadowParams.x <= 0.0 || _ObjectLight.y > 0.0) return 1.0;
    int part = -1;
    for (int i = 3; i >= 0; i--) { vec3 d = world - _ShadowSpheres[i].xyz; if (dot(d, d) < _ShadowSpheres[i].w) part = i; }
    if (part < 0) return 1.0;
    // A step off the surface keeps it from shading itself; the flatter the light, the larger.
    float slope = 1.0 - clamp(dot(normal, _MainLightDirection.xyz), 0.0, 1.0);
    vec4 p = _ShadowMatrices[part] * vec4(world + normal * _ShadowTexels[part] * (0.8 + 1.6 * slope), 1.0);
    float lit = 0.0, step = _ShadowParams.y;
    if (_ShadowParams.z > 0.0)
    {
        for (int y = -1; y <= 1; y++) for (int x = -1; x <= 1; x++) lit += texture(_ShadowMap, p.xyz + vec3(x, y, 0) * step * 1.2);
        lit /= 9.0;
    }
    else lit = texture(_ShadowMap, p.xyz);
    float fade = clamp((_ShadowParams.w - distance(world, _CameraPosition.xyz)) / (_ShadowParams.w * 0.15), 0.0, 1.0);
    return mix(1.0, lit, _ShadowParams.x * fade);
}

// What one light adds: the soft part by the surface's colour, the shine by its smoothness.
vec3 Reflect(Surface s, vec3 view, vec3 towards, vec3 light)
{
    float nl = max(dot(s.normal, towards), 0.0);
    if (nl <= 0.0) return vec3(0.0);
    vec3 halfway = normalize(towards + view);
    float nh = max(dot(s.normal, halfway), 0.0), lh = max(dot(towards, halfway), 0.0);
    float rough = max((1.0 - s.smoothness) * (1.0 - s.smoothness), 0.002), r2 = rough * rough;
#ifdef PELOR_QUALITY_MID
    float shine = pow(nh, 2.0 / r2 - 1.9) * 0.25 / r2;
#else
    float d = nh * nh * (r2 - 1.0) + 1.00001;
    float shine = r2 / (d * d * max(0.1, lh * lh) * (rough * 4.0 + 2.0));
#endif
    return (s.albedo + s.specular * min(shine, 64.0)) * light * nl;
}

vec3 Light(Surface s, vec3 world, vec2 lightmapUv)
{
    vec3 view = normalize(_CameraPosition.xyz - world);
    float shadow = SunShadow(world, s.normal);
    vec3 result = Reflect(s, view, _MainLightDirection.xyz, _MainLightColor.rgb * shadow);

    for (int i = 0; i < int(_LightCount); i++)
    {
        vec3 o = (_LightMatrices[i] * vec4((world - _CameraPosition.xyz) * 0.125, 1.0)).xyz * _LightMasks[i].y;
        float far = dot(o, o);
        if (far >= 1.0) continue;
        vec3 towards = normalize(o);
        float cone = clamp(dot(towards, _LightCones[i].xyz) + _LightCones[i].w, 0.0, 1.0), fall = (1.0 - far) * (1.0 - far) / (1.0 + 8.0 * far);
        result += Reflect(s, view, towards, _LightColors[i].rgb * fall * cone * cone);
    }
#ifdef POINT_LIGHT_SIMULATION
    vec3 o = (_PLOffsetTrans * vec4(world, 1.0)).xyz; // its reach ends at length 3
    float far = clamp(1.0 - dot(o, o) / 9.0, 0.0, 1.0);
    vec3 to = normalize(o + vec3(0.0, 1e-5, 0.0));
    result += Reflect(s, view, to, _PLColor.rgb * far * far * clamp(dot(to, _PLAngleAtten.xyz) + _PLAngleAtten.w, 0.0, 1.0));
#endif

    vec3 around = _ObjectLight.x > 0.0 ? texture(_Lightmap, lightmapUv * _Lightmap_ST.xy + _Lightmap_ST.zw).rgb * 2.0 : Surroundings(s.normal);
    result += s.albedo * around * s.occlusion;
    float edge = pow(1.0 - max(dot(s.normal, view), 0.0), 5.0);
    vec3 mirrored = mix(Surroundings(reflect(-view, s.normal)), around, (1.0 - s.smoothness) * (1.0 - s.smoothness));
    result += mirrored * _ReflectionIntensity * s.occlusion * mix(s.specular, max(vec3(s.smoothness), s.specular), edge) * (0.4 + 0.6 * s.smoothness);
    return result + s.emission;
}
