#pragma shader "UI/Default"
#pragma property texture _MainTex white
#pragma property color _Color 1 1 1 1
#pragma keywords UI_SIMULATE_GAMMA HAS_MainTex ENCODED_MainTex
#pragma queue Transparent
#pragma tag RenderType Transparent
#pragma pass Forward blend=alpha test=LessEqual write=off cull=Off
// The default shader of UI images and text.
#include "flat.glsl"
