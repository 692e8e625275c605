#pragma shader "Hidden/Effects/LayeredDirectionalBlur"
#pragma pass FirstLayer test=Always write=off cull=Off
#pragma pass Unused test=Always write=off cull=Off
#pragma pass DownsampleAlong test=Always write=off cull=Off
#pragma pass Along test=Always write=off cull=Off
#pragma pass Unused test=Always write=off cull=Off
#pragma pass NarrowAcross test=Always write=off cull=Off
#pragma pass WideAcross test=Always write=off cull=Off
#pragma pass Unused test=Always write=off cull=Off
#pragma pass Combine test=Always write=off cull=Off blend=SrcAlpha,OneMinusSrcAlpha,Zero,One
#pragma pass Final test=Always write=off cull=Off
// The layered blur along one direction.
#define STEP PASS
#include "effects/layered-streak.glsl"

uniform sampler2D _DirBlurTex;
uniform vec4 _Direction; // along in x and y, across in z and w

#ifdef FRAGMENT
void main()
{
#if PASS == 8
    color = vec4(Bicubic(_DirBlurTex, uv), CoarserShare(1.0));
#elif PASS == 9
    color = vec4(Tap(_DirBlurTex, uv), 1.0);
#else
    color = vec4(BlurLayer(_Direction.xy, 1.0, 1e4), 1.0);
#endif
}
#endif
