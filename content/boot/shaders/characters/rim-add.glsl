#pragma shader "Character/RimAdd"
#pragma property color _Color 1 1 1 1
#pragma property float _qd 0
#pragma property float _fresnel 4
#pragma property vector _MainTex_ST 1 1 0 0
#pragma keywords LOD_FADE_CROSSFADE CHARACTOR_DISSOLVE_ON UI_SIMULATE_GAMMA
#pragma queue Transparent
#pragma tag RenderType Transparent
#pragma coat _qd
#pragma pass Forward blend=add write=off test=LessEqual offset=0,-2
// Adds a glow along a character's silhouette, with the strength _qd. A higher _fresnel makes it thinner.
#include "character-coat.glsl"

#ifdef FRAGMENT
uniform float _qd, _fresnel;

vec4 Coat(float edge) { return vec4(tint.rgb * 1.5, tint.a * _qd * pow(min(edge * 1.4, 1.0), max(_fresnel, 0.0))); }
#endif
