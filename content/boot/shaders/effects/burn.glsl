#pragma shader "Hidden/Effects/Burn"
#pragma keywords HAS_MainTex
#pragma pass Burn test=Always write=off cull=Off blend=premultiplied
#pragma pass FadingBurn test=Always write=off cull=Off blend=premultiplied
// Burns the frame like paper: it is scorched brown, then comes a glowing edge, then embers, then black.
#include "effects/screen.glsl"

uniform float _BurnAmount, _Alpha;
uniform float _LineWidth_1; // one over the width of the embers
uniform vec4 _BurnFirstColor; // the embers, already squared and so about linear
uniform vec4 _BurnSecondColor; // the edge

#ifdef FRAGMENT
// Value noise from 0 to 1, with one cell for each unit.
float Noise(vec2 at)
{
    vec2 cell = floor(at), f = at - cell;
    vec4 corners = fract((cell.x + vec4(0.0, 1.0, 0.0, 1.0)) * 0.1031) * 17.0 + fract((cell.y + vec4(0.0, 0.0, 1.0, 1.0)) * 0.1373) * 43.0;
    corners = fract(corners * (corners + 3.33) * 0.73);
    f = f * f * (3.0 - 2.0 * f);
    return mix(mix(corners.x, corners.y, f.x), mix(corners.z, corners.w, f.x), f.y);
}

// The amount at which this pixel catches fire, and a fine grain for the embers.
vec2 Paper()
{
    vec2 at = uv * Aspect();
    const mat2 turn = mat2(1.7, 1.3, -1.3, 1.7); // each layer lies at an angle, which hides the noise's grid
    float coarse = Noise(turn * at * 14.0);
    float grain = Noise(turn * turn * at * 19.0 + coarse * 2.0);
#ifdef HAS_MainTex
    return vec2(texture(_MainTex, uv).r, grain);
#else
    vec2 p = turn * at * 1.6 + 3.0;
    float clouds = Noise(p) * 0.54 + Noise(turn * p) * 0.26 + Noise(turn * turn * p) * 0.12 + coarse * 0.06 + grain * 0.02;
    return vec2(Saturate(clouds * 1.5 - 0.25), grain);
#endif
}

void main()
{
    vec2 paper = Paper();
    // 0 at the edge and 1 where the embers have died, which at the full amount is everywhere.
    float behind = (_BurnAmount - paper.x) * _LineWidth_1 + _BurnAmount;
    float burnt = smoothstep(-0.02, 0.02, behind);
    float scorch = smoothstep(-0.6, 0.0, behind);
    float heat = 1.0 - Saturate(behind);
    float embers = heat * heat * heat * mix(paper.y * paper.y * 1.6, 1.0, heat * heat);
    float core = pow(min(embers, 1.0), 4.0) * 0.75;
    vec3 glow = _BurnFirstColor.rgb * embers * 1.1 * (1.0 - core) + ToLinear(_BurnSecondColor.rgb) * core * 1.8;
    vec3 brown = vec3(0.05, 0.015, 0.003) * scorch + _BurnFirstColor.rgb * pow(scorch, 24.0) * 0.25;
    color = mix(vec4(brown, scorch * 0.93), vec4(glow, 1.0), burnt) * Saturate(_BurnAmount * 20.0);
#if PASS == 1
    color *= 1.0 - Saturate(_Alpha);
#endif
}
#endif
