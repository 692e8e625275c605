#pragma shader "Hidden/GrassBend"
#pragma pass CarryOver test=Always write=off cull=Off
#pragma pass Area test=Always write=off cull=Off blend=premultiplied
// Updates the texture that tells how far, and which way, the grass is bent. All lengths are texture coordinates.
#include "stage.glsl"
#include "bend.glsl"

VARY vec2 uv;

#ifdef VERTEX
void main() { uv = vertexUv.xy; gl_Position = ToClip(WorldPosition(vertexPosition)); }
#else
uniform float _BorderFadeMul;
out vec4 color;

// The outermost texels stay black, because everything beyond the texture is clamped to them.
float Border()
{
    vec2 fromCentre = abs(uv * 2.0 - 1.0) * _BorderFadeMul;
    return clamp((0.999 - max(fromCentre.x, fromCentre.y)) * 25.0, 0.0, 1.0);
}

#if PASS == 0
uniform sampler2D _MainTex;
uniform vec4 _Offsets; // xy: to the same place in the previous texture; zw: from the target to the corner
uniform vec4 _Params;  // this frame's fade and rise; zw: the ramp of the push over the distance from the target

void main()
{
    vec2 bend = DecodeBend(texture(_MainTex, uv + _Offsets.xy).rgb);
    // At least one 8-bit step, or nothing would fade at a high frame rate.
    float fade = _Params.x < 0.0 ? max(-_Params.x, 1.2 / 255.0) : 0.0;
    bend *= max(1.0 - fade / max(length(bend), 1e-5), 0.0);

    vec2 away = uv + _Offsets.zw;
    float push = clamp((length(away) * _Params.z + _Params.w) * 3.0, 0.0, 1.0);
    bend = mix(bend, away / max(length(away), 1e-5), min(push * _Params.y * 3.0, 1.0));
    color = vec4(EncodeBend(bend * Border()), 1.0);
}
#else
uniform vec4 _OffsetRadius; // xy: from the area's centre to the corner; zw: its radii to the side and to the front
uniform vec4 _AngleAtten;   // xy: its front; zw: the ramp of the strength over the cosine of the angle from there
uniform float _DisAmplitude;

void main()
{
    vec2 away = uv + _OffsetRadius.xy, outwards = away / max(length(away), 1e-5), front = _AngleAtten.xy;
    vec2 local = vec2(dot(away, vec2(front.y, -front.x)), dot(away, front)) / max(_OffsetRadius.zw, 1e-5);
    float cover = clamp((1.0 - length(local)) * 3.0, 0.0, 1.0) * Border();
    cover *= clamp(dot(outwards, front) * _AngleAtten.z + _AngleAtten.w, 0.0, 1.0);
    color = vec4(EncodeBend(outwards * clamp(_DisAmplitude, -1.0, 1.0)), 1.0) * cover;
}
#endif
#endif
