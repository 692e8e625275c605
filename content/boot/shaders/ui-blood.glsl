#pragma shader "UI/HealthBar"
#pragma property texture _MainTex white
#pragma property color _Color 1 1 1 1
#pragma property float _BloodFillAmount 1
#pragma property float _ShieldFillAmount 0
#pragma property float _UVCount 1
#pragma property color _ShieldColor 0.92 0.94 1 1
#pragma keywords UI_SIMULATE_GAMMA
#pragma queue Transparent
#pragma tag RenderType Transparent
#pragma pass Forward blend=alpha test=LessEqual write=off cull=Off
// A health bar from the left, in the image's colour, with the shield behind it. Where both do not fit, the shield lies over the health.
#include "canvas.glsl"

#ifndef VERTEX
uniform sampler2D _MainTex;
uniform float _BloodFillAmount, _ShieldFillAmount;
uniform float _UVCount; // how often the picture repeats along the bar; a thin line parts the repeats
uniform vec4 _ShieldColor;

void main()
{
    float shield = clamp(_ShieldFillAmount, 0.0, 1.0), end = min(clamp(_BloodFillAmount, 0.0, 1.0) + shield, 1.0);
    float pixel = max(fwidth(uv.x), 1e-6), count = max(_UVCount, 1.0), along = uv.x * count;
    vec4 c = Repeated(_MainTex, vec2(along, uv.y));
    c *= uv.x > end - shield ? Authored(_ShieldColor) * vec4(1.0, 1.0, 1.0, tint.a) : tint;
    if (along > 1.0 && fract(along) < pixel * count) c.rgb *= 0.45;
    c.a *= clamp((end - uv.x) / pixel + 0.5, 0.0, 1.0);
    Show(c);
}
#endif
