#pragma shader "Hidden/Effects/GaussianBlur"
#pragma pass Blur test=Always write=off cull=Off
#pragma pass Mix test=Always write=off cull=Off
#pragma pass Upscale test=Always write=off cull=Off
// Blurs a downscaled frame along one axis, and enlarges the result, alone or mixed with the sharp frame.
#include "effects/separable-blur.glsl"

uniform sampler2D _Blurred;
uniform float _Amount;

#ifdef FRAGMENT
void main()
{
#if PASS == 0
    color = vec4(BlurAlongAxis(), 1.0);
#elif PASS == 1
    color = vec4(mix(FramePixel(), Bicubic(_Blurred, uv), _Amount), 1.0);
#else
    color = vec4(Bicubic(_MainTex, uv), 1.0);
#endif
}
#endif
