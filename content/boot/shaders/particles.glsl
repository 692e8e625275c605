// Shared code of the particle shaders. Without a texture, a particle is a soft round dot. In the scene, particles take
// the environment's effect tint and fog; in the user interface they take neither.
#include "stage.glsl"
#include "main-texture.glsl"
#include "atmosphere.glsl"

uniform vec4 _MainTex_ST, _Color, _GlobalEffectColor;
uniform float _LightFactor; // multiplies the brightness; values above 1 feed bloom
VARY vec2 uv;
VARY vec4 tint;
VARY float clearness; // 1 without fog

#ifdef VERTEX
void main()
{
    vec3 world = WorldPosition(vertexPosition);
    uv = vertexUv.xy * _MainTex_ST.xy + _MainTex_ST.zw;
    tint = vertexColor * _Color;
    clearness = 1.0;
#ifndef UI_SIMULATE_GAMMA
    tint.rgb = ToLinearQuickly(vertexColor.rgb) * ToLinear(_Color.rgb) * _GlobalEffectColor.rgb;
    clearness = FogClearness(world);
#endif
    tint.rgb *= _LightFactor;
    gl_Position = ToClip(world);
}
#else
out vec4 color;

#if defined(SOFT_PARTICLES) && !defined(UI_SIMULATE_GAMMA)
#include "depth.glsl"
uniform sampler2D _CameraDepthTexture;
uniform float _SoftDistance;

// A particle fades out just before a surface that it would cut into.
float Softness()
{
    float room = EyeDepth(texture(_CameraDepthTexture, gl_FragCoord.xy * _ScreenSize.zw).r) - EyeDepth(gl_FragCoord.z);
    return clamp(room / max(_SoftDistance, 1e-4), 0.0, 1.0);
}
#else
float Softness() { return 1.0; }
#endif

vec4 Image()
{
#if !defined(HAS_MainTex)
    vec2 fromCenter = uv * 2.0 - 1.0;
    float falloff = max(0.0, 1.0 - dot(fromCenter, fromCenter));
    return vec4(1.0, 1.0, 1.0, falloff * falloff * falloff);
#elif defined(UI_SIMULATE_GAMMA)
    return MainEncoded(uv);
#else
    return MainLinear(uv);
#endif
}

void main()
{
    color = Image() * tint;
    color.a *= Softness();
#ifdef ADDITIVE
    color.rgb *= clearness; // adding the fog's colour would brighten the background, which is already fogged
#else
    color.rgb = mix(_FogLight.rgb, color.rgb, clearness);
#endif
}
#endif
