// Shared by the blurs that work on a pyramid of layers. The circle of confusion (CoC) is a pixel's share of the full
// blur radius, from 0 to 1.
#include "effects/screen.glsl"

uniform vec4 _CoCParams, _CoCParamsUp;
uniform float _BlurR;

#ifdef FRAGMENT
// How much of its widest kernel this layer uses.
float KernelSize(float coc) { return Saturate(coc * _CoCParams.z + _CoCParams.w); }

// How much of the coarser layer shows.
float CoarserShare(float coc) { return Saturate(coc * _CoCParamsUp.x + _CoCParamsUp.y); }

// The same for the last draw. While the radius is below one pixel, the layer's x is that radius: the blur then fades
// in, where it would otherwise appear at once at half the resolution.
float BlurredShare(float coc) { return CoarserShare(coc) * Saturate(_CoCParams.x); }

// The weight of a sample in a Gaussian kernel that ends at -1 and 1.
float Bell(float at) { return exp2(-3.6 * at * at); }
#endif
