#pragma shader "Hidden/Effects/LayeredRadialBlur"
#pragma pass Unused test=Always write=off cull=Off
#pragma pass Unused test=Always write=off cull=Off
#pragma pass Unused test=Always write=off cull=Off
#pragma pass Unused test=Always write=off cull=Off
#pragma pass Unused test=Always write=off cull=Off
#pragma pass Unused test=Always write=off cull=Off
#pragma pass Unused test=Always write=off cull=Off
#pragma pass Unused test=Always write=off cull=Off
#pragma pass Unused test=Always write=off cull=Off
#pragma pass Unused test=Always write=off cull=Off
#pragma pass FirstLayer test=Always write=off cull=Off
#pragma pass Unused test=Always write=off cull=Off
#pragma pass DownsampleAlong test=Always write=off cull=Off
#pragma pass Along test=Always write=off cull=Off
#pragma pass Unused test=Always write=off cull=Off
#pragma pass NarrowAcross test=Always write=off cull=Off
#pragma pass WideAcross test=Always write=off cull=Off
#pragma pass Unused test=Always write=off cull=Off
#pragma pass Combine test=Always write=off cull=Off
#pragma pass Final test=Always write=off cull=Off
// The layered blur away from a centre. Its passes are numbered like the directional blur's, plus ten.
#define STEP (PASS - 10)
#include "effects/layered-streak.glsl"

uniform sampler2D _RadialBlurTex;
uniform vec4 _CenterInfo; // the centre times 128, and the scale and shift from the distance to the circle of confusion

#ifdef FRAGMENT
void main()
{
    vec2 outwards = uv - _CenterInfo.xy / 128.0;
    float coc = Saturate(length(outwards) * 128.0 * _CenterInfo.z + _CenterInfo.w);
    coc *= coc * (2.0 - coc); // a gentle start, or the clear zone would end in a visible ring
#if PASS < 10
    color = vec4(0.0);
#elif PASS == 18
    color = vec4(mix(Tap(_MainTex, uv), Bicubic(_RadialBlurTex, uv), CoarserShare(coc)), 1.0);
#elif PASS == 19
    // The blurred part is also enlarged a little, by _BlurR, so that it seems to rush outwards.
    vec2 zoomed = uv - outwards * coc * _BlurR;
    color = vec4(mix(FramePixel(), Tap(_RadialBlurTex, zoomed), BlurredShare(coc)), 1.0);
#else
    // A smear that reached the centre would bring in the other side of the screen.
    vec2 inTexels = outwards / TargetTexel();
    float distance = max(length(inTexels), 1e-3);
    color = vec4(BlurLayer(inTexels / distance, coc, distance * 0.6), 1.0);
#endif
}
#endif
