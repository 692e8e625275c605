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
uniform float _Exposure, _SunSize, _Clouds;
VARY vec3 ray;

#ifdef VERTEX
void main()
{
    gl_Position = vec4(vertexPosition.xy, 1.0, 1.0);
    vec4 far = _ClipToWorld * gl_Position, near = _ClipToWorld * vec4(vertexPosition.xy, -1.0, 1.0);
    ray = far.xyz / far.w - near.xyz / near.w;
}
#else
out vec4 color;

float Hash(vec2 p) { return fract(sin(dot(p, vec2(127.1, 311.7))) * 43758.5453); }
float Noise(vec2 p)
{
    vec2 i = floor(p), f = fract(p);
    f = f * f * (3.0 - 2.0 * f);
    return mix(mix(Hash(i), Hash(i + vec2(1, 0)), f.x), mix(Hash(i + vec2(0, 1)), Hash(i + vec2(1, 1)), f.x), f.y);
}

void main()
{
    vec3 d = normalize(ray), sun = _MainLightDirection.xyz;
    float up = max(d.y, 0.0), towards = max(dot(d, sun), 0.0);
    vec3 horizon = ToLinear(_HorizonColor.rgb), c = mix(horizon, ToLinear(_ZenithColor.rgb), 1.0 - pow(1.0 - up, 3.5));
    vec3 light = _MainLightColor.rgb;
    c += light * (0.10 * pow(towards, 8.0) + 0.25 * pow(towards, 96.0)) * exp2(-up * 1.5);
    if (d.y > 0.0)
    {
        vec2 p = d.xz / (d.y + 0.12) * 1.6 + _Time.y * 0.004;
        float n = Noise(p) * 0.5 + Noise(p * 2.1 + 7.0) * 0.28 + Noise(p * 4.3 + 3.0) * 0.15 + Noise(p * 9.0) * 0.07;
        float cover = smoothstep(1.0 - _Clouds, 1.25 - _Clouds * 0.6, n) * smoothstep(0.02, 0.25, d.y);
        c = mix(c, horizon * 0.75 + light * (0.22 + 0.3 * pow(towards, 12.0)), cover * 0.85);
    }
    else c = mix(horizon, ToLinear(_GroundColor.rgb), smoothstep(0.0, 0.25, -d.y));
    c += light * 14.0 * smoothstep(1.0 - _SunSize * _SunSize * 0.5, 1.0 - _SunSize * _SunSize * 0.2, dot(d, sun));
    c *= _Exposure;
    // With fog on, the horizon sinks into it.
    float fog = _GlobalFogParams.x == 0.0 ? 0.0 : exp2(-max(d.y, 0.0) * max(_GlobalSkyParams.x, 5000.0) / max(_GlobalSkyParams.y, 500.0));
    color = vec4(mix(c, ToLinear(_GlobalFogColor.rgb), fog), 1.0);
}
#endif
