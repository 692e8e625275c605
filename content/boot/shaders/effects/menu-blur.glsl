#pragma shader "Hidden/Effects/MenuBlur"
#pragma pass Blur test=Always write=off cull=Off
// Blurs the copy of the frame that menus show behind them, along one axis.
#include "effects/separable-blur.glsl"

#ifdef FRAGMENT
void main() { color = vec4(BlurAlongAxis(), 1.0); }
#endif
