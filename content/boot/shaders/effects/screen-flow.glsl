#pragma shader "Hidden/Effects/ScreenFlow"
#pragma pass Overlay test=Always write=off cull=Off blend=premultiplied
#pragma property texture _EdgeTex1 gray
#pragma property texture _EdgeTex2 gray
// A coloured field along the screen's border. Two textures flow towards the middle, and shape and light its edge.
#include "effects/screen.glsl"

uniform sampler2D _EdgeTex1, _EdgeTex2;
uniform float _EdgeTex1_Speed, _EdgeTex2_Speed, _Field_Size, _Field_Edge_Bright, _FadeIntensity;
uniform vec4 _Field_Edge_Color, _Bottom_Color, _Top_Color;

#ifdef FRAGMENT
void main()
{
    float border = BorderCloseness();
    vec2 outwards = (uv - 0.5) * Aspect();
    float around = atan(outwards.y, outwards.x) / 6.2831853;
    float first = textureLod(_EdgeTex1, vec2(around * 4.0, border * 0.35 + fract(_EdgeTex1_Speed * _Time.y)), 0.0).r;
    float second = textureLod(_EdgeTex2, vec2(around * 7.0, border * 0.6 + fract(_EdgeTex2_Speed * _Time.y)), 0.0).r;

    // 0 at the field's edge, and 1 at the border of the screen.
    float inside = (border - 1.0) / max(_Field_Size, 1e-3) + 1.0 + (first + second - 1.0) * 0.9 - 0.25;
    vec4 field = mix(_Bottom_Color, _Top_Color, uv.y);
    float cover = smoothstep(-0.1, 0.9, inside) * field.a * 0.9;
    float edge = 1.0 / (1.0 + inside * inside * 150.0) * smoothstep(-0.35, 0.0, inside) * (0.3 + 2.0 * first * second);
    vec3 glow = ToLinear(_Field_Edge_Color.rgb) * _Field_Edge_Bright * edge;
    color = vec4(ToLinear(field.rgb) * cover + glow, cover) * Saturate(_FadeIntensity);
}
#endif
