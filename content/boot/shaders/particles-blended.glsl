#pragma shader "Particles/Blended"
#pragma property texture _MainTex white
#pragma property color _Color 1 1 1 1
#pragma property float _LightFactor 1
#pragma property float _SoftDistance 0.5
#pragma keywords SOFT_PARTICLES UI_SIMULATE_GAMMA HAS_MainTex ENCODED_MainTex
#pragma queue Transparent
#pragma tag RenderType Transparent
#pragma pass Forward blend=alpha write=off cull=Off
// Particles that cover what is behind them: smoke, dust and rain.
#include "particles.glsl"
