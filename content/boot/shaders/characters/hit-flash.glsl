#pragma shader "Character/HitFlash"
#pragma property color _Color 0 0 0 1
#pragma property float _qd 0
#pragma property vector _MainTex_ST 1 1 0 0
#pragma keywords LOD_FADE_CROSSFADE CHARACTOR_DISSOLVE_ON UI_SIMULATE_GAMMA
#pragma queue Transparent
#pragma tag RenderType Transparent
#pragma coat _qd
#pragma pass Forward blend=alpha write=off test=LessEqual offset=0,-2
// Washes a character out with the strength _qd. The flash is white while _Color is black, and takes on a brighter one.
#include "character-coat.glsl"

#ifdef FRAGMENT
uniform float _qd;

vec4 Coat(float edge)
{
    float own = min(max(tint.r, max(tint.g, tint.b)), 1.0);
    return vec4(tint.rgb + (1.0 - own), _qd * (1.2 + edge * edge));
}
#endif
