#pragma shader "Particles/Distortion"
#pragma property texture _MainTex bump
#pragma property texture _DistortionMask black
#pragma property vector _DistortionParam 0 0 0 0
#pragma keywords HAS_MainTex
#pragma queue 2900
#pragma tag RenderType Transparent
#pragma needs OpaqueTexture
#pragma pass Forward blend=alpha write=off cull=Off
// Particles that bend the opaque scene behind them, like hot air. The texture is a normal map; without one a particle is
// a ring wave. It is drawn before other transparent things, which it would otherwise paint over.
#include "stage.glsl"

uniform sampler2D _MainTex, _DistortionMask, _CameraOpaqueTexture;
uniform vec4 _MainTex_ST;
uniform vec4 _DistortionParam; // x: the strength, where 1 bends by up to a tenth of the screen; y and z: a constant shift
VARY vec2 uv;
VARY vec4 clip;
VARY float opacity;

#ifdef VERTEX
void main()
{
    uv = vertexUv.xy;
    opacity = vertexColor.a;
    clip = gl_Position = ToClip(WorldPosition(vertexPosition));
}
#else
out vec4 color;

void main()
{
    vec2 screen = clip.xy / clip.w * 0.5 + 0.5, fromCenter = uv * 2.0 - 1.0;
    float radius = length(fromCenter), weight = opacity * (1.0 - smoothstep(0.6, 1.0, radius));
#ifdef HAS_MainTex
    vec2 bend = texture(_MainTex, uv * _MainTex_ST.xy + _MainTex_ST.zw).xy * 2.0 - 1.0;
#else
    vec2 bend = fromCenter * sin(radius * 12.0);
#endif
    vec3 mask = texture(_DistortionMask, screen).rgb;
    bend = bend * mask.b + (mask.rg - 0.5 * mask.b) * 2.0;
    vec2 shift = (bend * 0.1 * _DistortionParam.x + _DistortionParam.yz) * weight;
    color = vec4(texture(_CameraOpaqueTexture, screen + shift).rgb, min(weight * 8.0, 1.0));
}
#endif
