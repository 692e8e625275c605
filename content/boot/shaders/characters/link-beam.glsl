#pragma shader "Effect/LinkBeam"
#pragma property texture _FirstTex white
#pragma property texture _SecondTex black
#pragma property color _Color 1 1 1 1
#pragma property float _LightFactor 1
#pragma property float _Jitter 0
#pragma queue Transparent
#pragma tag RenderType Transparent
#pragma pass Forward blend=add write=off cull=Off
// A beam of light between two points; u runs across it and v along it. It adds up two scrolling textures. With
// _Jitter the textures are noise instead, and each bends a bolt of lightning sideways by up to that part of the width.
#include "stage.glsl"
#include "atmosphere.glsl"

uniform sampler2D _FirstTex, _SecondTex;
uniform vec4 _FirstTex_ST, _SecondTex_ST, _Color, _GlobalEffectColor;
uniform float _LightFactor, _Jitter;
VARY vec2 uv;
VARY vec4 tint;

#ifdef VERTEX
void main()
{
    vec3 world = WorldPosition(vertexPosition);
    uv = vertexUv.xy;
    tint = vec4(ToLinear(_Color.rgb) * _GlobalEffectColor.rgb * _LightFactor, _Color.a * FogClearness(world));
    gl_Position = ToClip(world);
}
#else
out vec4 color;

// Returns the light of one texture. "lane" picks the column of a noise, so that two bolts of one noise differ.
vec3 Layer(sampler2D image, vec4 place, float lane, float fromEnd)
{
    if (_Jitter <= 0.0)
    {
        vec4 texel = texture(image, uv * place.xy + place.zw);
        return texel.rgb * texel.a;
    }
    float along = uv.y * place.y + place.w;
    float bend = texture(image, vec2(lane + place.z, along)).r + texture(image, vec2(lane + place.w, along * 4.0)).r * 0.5 - 0.75;
    float away = abs(uv.x * 2.0 - 1.0 - bend * 2.0 * _Jitter * min(fromEnd * 8.0, 1.0));
    // The core is white hot, and at least a pixel wide so that a distant bolt does not break up.
    float core = 1.0 - smoothstep(0.02, 0.04 + fwidth(away), away);
    return 0.5 * exp2(-away * 9.0) + core * 2.0 / max(tint.rgb, 0.25);
}

void main()
{
    float fromEnd = min(uv.y, 1.0 - uv.y), fromSide = min(uv.x, 1.0 - uv.x);
    vec3 light = Layer(_FirstTex, _FirstTex_ST, 0.2, fromEnd) + Layer(_SecondTex, _SecondTex_ST, 0.7, fromEnd);
    color = vec4(light * tint.rgb, tint.a * smoothstep(0.0, 0.2, fromSide) * smoothstep(0.0, 0.02, fromEnd));
}
#endif
