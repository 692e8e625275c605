#pragma shader "Hidden/Effects/LayeredBlur"
#pragma pass Layer test=Always write=off cull=Off
#pragma pass Unused test=Always write=off cull=Off
#pragma pass NarrowHorizontal test=Always write=off cull=Off
#pragma pass NarrowVertical test=Always write=off cull=Off
#pragma pass WideHorizontal test=Always write=off cull=Off
#pragma pass WideVertical test=Always write=off cull=Off
#pragma pass Combine test=Always write=off cull=Off blend=SrcAlpha,OneMinusSrcAlpha,Zero,One
#pragma pass Final test=Always write=off cull=Off
#pragma pass MergeMasks test=Always write=off cull=Off
#pragma pass MaskedLayer test=Always write=off cull=Off
#pragma pass Unused test=Always write=off cull=Off
#pragma pass MaskedNarrowHorizontal test=Always write=off cull=Off
#pragma pass MaskedNarrowVertical test=Always write=off cull=Off
#pragma pass MaskedWideHorizontal test=Always write=off cull=Off
#pragma pass MaskedWideVertical test=Always write=off cull=Off
#pragma pass MaskedCombine test=Always write=off cull=Off
#pragma pass MaskedFinal test=Always write=off cull=Off
// The plain layered blur. Passes 9 to 16 are passes 0 to 7 with a mask that scales the radius.
#include "effects/pyramid.glsl"

uniform sampler2D _BlurTex, _BlurCocTex;
uniform vec4 _MainTex_ST, _BlurCocTex_ST;

#ifdef FRAGMENT
float Mask() { return texture(_BlurCocTex, uv * _BlurCocTex_ST.xy + _BlurCocTex_ST.zw).r; }

#if PASS < 9
#define STEP PASS
float CoC() { return 1.0; }
#else
#define STEP (PASS - 9)
float CoC() { return Mask(); }
#endif

vec3 Gauss(vec2 axis, float reach, float samplesASide)
{
    vec2 end = axis * TargetTexel() * reach * KernelSize(CoC()) * _BlurR;
    vec4 sum = vec4(0.0);
    for (float i = -samplesASide; i <= samplesASide; i++)
        sum += vec4(Tap(_MainTex, uv + end * i / samplesASide), 1.0) * Bell(i / samplesASide);
    return sum.rgb / sum.a;
}

void main()
{
#if STEP == 2 || STEP == 3
    color = vec4(Gauss(vec2(STEP == 2, STEP == 3), 3.33, 4.0), 1.0);
#elif STEP == 4 || STEP == 5
    color = vec4(Gauss(vec2(STEP == 4, STEP == 5), 6.93, 7.0), 1.0);
#elif PASS == 6
    color = vec4(Bicubic(_BlurTex, uv), CoarserShare(1.0));
#elif PASS == 15
    color = vec4(mix(Tap(_MainTex, uv), Bicubic(_BlurTex, uv), CoarserShare(CoC())), 1.0);
#elif STEP == 7
    color = vec4(mix(FramePixel(), Tap(_BlurTex, uv), BlurredShare(CoC())), 1.0);
#elif PASS == 8
    color = vec4(texture(_MainTex, uv * _MainTex_ST.xy + _MainTex_ST.zw).r * _CoCParams.x + Mask() * _CoCParams.y);
#else
    vec2 corner = TargetTexel() * 0.5 * KernelSize(CoC()) * _BlurR;
    vec2 other = vec2(corner.x, -corner.y);
    color = vec4((Tap(_MainTex, uv - corner) + Tap(_MainTex, uv + corner) + Tap(_MainTex, uv - other) + Tap(_MainTex, uv + other)) * 0.25, 1.0);
#endif
}
#endif
