#pragma shader "Sample/Grass"
#pragma extends "grass.glsl"
// The standard grass, but it sways and bends at the middle quality tier too. See Logic/Quality.lua.
#undef PELOR_QUALITY_MID
#include "grass.glsl"
