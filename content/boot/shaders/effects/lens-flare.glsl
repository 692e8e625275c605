#pragma shader "Hidden/Effects/LensFlare"
#pragma pass HiddenByDepth test=Always write=off cull=Off blend=add
#pragma pass Plain test=Always write=off cull=Off blend=add
// Places a flare's sprites on the line from the light through the middle of the screen.
#include "stage.glsl"
#include "atmosphere.glsl"
#include "depth.glsl"

uniform sampler2D _MainTex, _CameraDepthTexture;
uniform vec4 _PosRotateScale; // the light's distance from the middle, its direction, and the fade
uniform vec4 _ScaleByScreen, _Color;
uniform vec4 _WeatherParam; // whether fog weakens the flare, and whether the main light tints it
uniform float _LightDepth;
VARY vec2 uv;
flat VARY vec3 tint;

#ifdef VERTEX
// The share of a small patch around the light that nothing covers.
float Uncovered(vec2 light)
{
    float free = 0.0;
    for (float y = -2.0; y <= 2.0; y++)
        for (float x = -2.0; x <= 2.0; x++)
        {
            vec2 at = light * 0.5 + 0.5 + vec2(x, y) * _ScaleByScreen.xy * 0.006;
            free += step(_LightDepth * 0.98, EyeDepth(textureLod(_CameraDepthTexture, at, 0.0).r));
        }
    return free / 25.0;
}

void main()
{
    vec2 light = _PosRotateScale.yz * _PosRotateScale.x;
    float fade = _PosRotateScale.w;
#if PASS == 0
    float uncovered = Uncovered(light);
#else
    float uncovered = 1.0;
#endif

    // The mesh's y runs down the image.
    vec2 corner = vertexPosition.xy * vec2(1.0, -1.0) * mix(1.0, 0.5 + 0.5 * fade * uncovered, vertexUv.w);
    vec2 up = vertexUv.z > 0.5 ? normalize(_PosRotateScale.yz / _ScaleByScreen.xy) : vec2(0.0, 1.0);
    corner = corner.x * vec2(up.y, -up.x) + corner.y * up;
    gl_Position = vec4(light * vertexPosition.z + corner * _ScaleByScreen.xy, 0.0, 1.0);
    uv = vertexUv.xy;

    // The colour's alpha has the fade in it, which the sprites that do not fade take out again.
    float opacity = _Color.a / mix(max(fade, 1e-3), 1.0, vertexUv2.w) * uncovered;
    float fog = max(0.0, -(min(_LightDepth, 100.0) * _GlobalFogParams.x + _GlobalFogParams.z));
    opacity *= exp2(-fog * fog * _WeatherParam.x);
    vec3 sun = _MainLightColor.rgb / max(1.0, max(_MainLightColor.r, max(_MainLightColor.g, _MainLightColor.b)));
    tint = vertexUv2.rgb * ToLinear(_Color.rgb) * mix(vec3(1.0), sun, _WeatherParam.y) * opacity;
}
#else
out vec4 color;
void main() { color = texture(_MainTex, uv) * vec4(tint, 1.0); }
#endif
