#pragma shader "Stage/Sky"
#pragma property color _ZenithColor 0.16 0.36 0.68 1
#pragma property color _HorizonColor 0.68 0.80 0.90 1
#pragma property color _GroundColor 0.42 0.42 0.40 1
#pragma property float _Exposure 1.1
#pragma property float _SunSize 0.03
#pragma property float _Clouds 0.45
#pragma queue Background
#pragma pass Forward test=LessEqual write=off cull=Off
// A clear sky with a sun where the main light stands, and thin clouds.
#include "stage.glsl"
#include "atmosphere.glsl"

uniform mat4 _ClipToWorld;
uniform vec4 _ZenithColor, _HorizonColor, _GroundColor;
uniform float _Exposure, _SunSize, _Clouds, _HaloStrength;
VARY vec3 ray;
flat VARY vec3 zenith, horizon, ground;

#ifdef VERTEX
void main()
{
    gl_Position = vec4(vertexPosition.xy, 1.0, 1.0);
    vec4 far = _ClipToWorld * gl_Position, near = _ClipToWorld * vec4(vertexPosition.xy, -1.0, 1.0);
    ray = far.xyz / far.w - near.xyz / near.w;
    zenith = ToLinear(_ZenithColor.rgb);
    horizon = ToLinear(_HorizonColor.rgb);
    ground = ToLinear(_GroundColor.rgb);
    PassFog();
}
#else
out vec4 color;

// An integer hash, so that the clouds are the same on every driver.
vec4 Hash(vec2 cell)
{
    uvec2 p = uvec2(ivec2(cell));
    uvec4 h = (p.x * 0x9E3779B1u + p.y * 0x85EBCA77u) + uvec4(0u, 0x9E3779B1u, 0x85EBCA77u, 0x24234428u);
    h = (h ^ h >> 15) * 0x2C1B3C6Du;
    return vec4(ivec4(h >> 8)) / 16777216.0;
}

float Noise(vec2 p)
{
    vec2 i = floor(p), f = fract(p);
    f = f * f * (3.0 - 2.0 * f);
    vec4 corners = Hash(i);
    vec2 sides = mix(corners.xz, corners.yw, f.x);
    return mix(sides.x, sides.y, f.y);
}

float Cover(vec3 d)
{
    vec2 p = d.xz / (max(d.y, 0.0) + 0.12) * 1.6 + _Time.y * 0.004;
    float n = Noise(p) * 0.52 + Noise(p * 2.1 + 7.0) * 0.3 + Noise(p * 4.7 + 3.0) * 0.18;
    return smoothstep(1.0 - _Clouds, 1.25 - _Clouds, n) * smoothstep(0.02, 0.2, d.y);
}

void main()
{
    vec3 d = normalize(ray), light = _MainLightColor.rgb;
    float low = 1.0 - max(d.y, 0.0), towards = max(dot(d, _MainLightDirection.xyz), 0.0);
    float halo = towards * towards;
    halo *= halo;
    halo *= halo;
    vec3 c = mix(zenith, horizon, low * low * low * sqrt(low));
    c += light * ((0.10 * halo + 0.25 * pow(halo, 12.0)) * (0.35 + 0.65 * low) * _HaloStrength);
    c = mix(c, horizon * 0.75 + light * (0.22 + 0.3 * halo), Cover(d) * 0.85);
    c = mix(c, ground, smoothstep(0.0, 0.25, -d.y));
    c += light * (14.0 * smoothstep(1.0 - _SunSize * _SunSize * 0.5, 1.0 - _SunSize * _SunSize * 0.2, towards));
    // With fog on, the horizon fades to the fog colour.
    float fog = _GlobalFogParams.x == 0.0 ? 0.0 : exp2(-max(d.y, 0.0) * max(_GlobalSkyParams.x, 5000.0) / max(_GlobalSkyParams.y, 500.0));
    color = vec4(mix(c * _Exposure, fogColor, fog), 1.0);
}
#endif
