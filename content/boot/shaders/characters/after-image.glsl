#pragma shader "01_Pelor/MotionShadow-AlphaBlend"
#pragma property texture _MainTex white
#pragma property color _Color 1 1 1 1
#pragma property color _Rimcolor 1 1 1 1
#pragma property float _Rimpower 5
#pragma property float _AlphaScale 1
#pragma keywords HAS_MainTex ENCODED_MainTex UI_SIMULATE_GAMMA
#pragma queue Transparent
#pragma tag RenderType Transparent
#pragma coat _AlphaScale
#pragma pass Forward mask=0 offset=1,4
#pragma pass Forward blend=alpha write=off test=LessEqual offset=1,4
// An after-image. Its depth is drawn first, so it does not show through itself, and a little further away, so a
// character that stands still hides it.
#include "character-coat.glsl"

#ifdef FRAGMENT
#include "main-texture.glsl"
uniform vec4 _Rimcolor;
uniform float _Rimpower, _AlphaScale;

vec4 Coat(float edge)
{
#if PASS == 0
    return vec4(0.0);
#else
    float rim = pow(min(edge * 1.25, 1.0), max(_Rimpower, 0.0)) * _Rimcolor.a;
    vec3 body = mix(MainLinear(uv).rgb * paint, vec3(1.0), 0.4) * tint.rgb; // lifted, so that dark clothes show the tint too
    return vec4(body + ToLinear(_Rimcolor.rgb) * rim, mix(tint.a * 0.85, 1.0, rim) * _AlphaScale);
#endif
}
#endif
