#pragma shader "PBR/Beard"
#pragma extends "lit.glsl"
#pragma property float _Character 1
#pragma property float _Cutoff 0.5
#pragma property float _Glossiness 0.2
#pragma property float _Cull 0
// A beard, cut out of its mesh by the alpha of its texture.
#define CUT_OUT
#include "lit.glsl"
