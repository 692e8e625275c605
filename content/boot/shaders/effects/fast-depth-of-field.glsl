#pragma shader "Hidden/Effects/FastDepthOfField"
#pragma keywords _USE_DEFAULT_DEPTH_TEX
#pragma pass CoC test=Always write=off cull=Off
#pragma pass FirstLayerWithCoC test=Always write=off cull=Off
#pragma pass FirstLayer test=Always write=off cull=Off
#pragma pass Layer test=Always write=off cull=Off
#pragma pass LayerWithCoC test=Always write=off cull=Off
#pragma pass Unused test=Always write=off cull=Off
#pragma pass NarrowVertical test=Always write=off cull=Off
#pragma pass NarrowHorizontalWithCoC test=Always write=off cull=Off
#pragma pass Unused test=Always write=off cull=Off
#pragma pass WideVertical test=Always write=off cull=Off
#pragma pass WideHorizontalWithCoC test=Always write=off cull=Off
#pragma pass Unused test=Always write=off cull=Off
#pragma pass Blend test=Always write=off cull=Off
#pragma pass Composite test=Always write=off cull=Off
// Blurs by distance. Each sample is weighted by its own circle of confusion, so that what is in focus leaves no halo on
// the blurred background.
#include "effects/pyramid.glsl"
#include "depth.glsl"

uniform sampler2D _DepthTex, _CoCTex, _DepthOfFieldTex;

#ifdef FRAGMENT
#if PASS == 1 || PASS == 4 || PASS == 7 || PASS == 10
#define WRITES_COC
layout(location = 1) out vec4 layerCoC;
#endif

float CoCAt(vec2 at) { return textureLod(_CoCTex, at, 0.0).r; }

vec3 colorSum = vec3(0.0);
vec2 cocAndWeightSum = vec2(0.0);

void Gather(vec2 offset, float weight)
{
    float coc = CoCAt(uv + offset);
    weight *= Saturate(coc * _CoCParams.x + _CoCParams.y) * coc + 1e-4;
    colorSum += Tap(_MainTex, uv + offset) * weight;
    cocAndWeightSum += vec2(coc, 1.0) * weight;
}

void GatherSquare(vec2 corner)
{
    Gather(-corner, 1.0);
    Gather(corner, 1.0);
    Gather(vec2(corner.x, -corner.y), 1.0);
    Gather(vec2(-corner.x, corner.y), 1.0);
}

void GatherLine(vec2 stride, float radius)
{
    for (float i = -radius; i <= radius; i++)
        Gather(stride * i, Bell(i / (radius + 0.5)));
}

void main()
{
#if PASS == 0
    float depth = texelFetch(_DepthTex, ivec2(gl_FragCoord.xy), 0).r;
#ifdef _USE_DEFAULT_DEPTH_TEX
    depth = EyeDepth(depth);
#endif
    color = vec4(Saturate(depth * _CoCParams.x + _CoCParams.y));
#elif PASS == 12
    color = vec4(mix(Tap(_MainTex, uv), Bicubic(_DepthOfFieldTex, uv), CoarserShare(CoCAt(uv))), 1.0);
#elif PASS == 13
    float coc = texelFetch(_CoCTex, ivec2(gl_FragCoord.xy), 0).r;
    color = vec4(mix(FramePixel(), Tap(_DepthOfFieldTex, uv), BlurredShare(coc)), 1.0);
#else
    vec2 stride = TargetTexel() * KernelSize(CoCAt(uv));
#if PASS == 7 || PASS == 10
    GatherLine(vec2(stride.x, 0.0), PASS == 7 ? 3.0 : 7.0);
#elif PASS == 6 || PASS == 9
    GatherLine(vec2(0.0, stride.y), PASS == 6 ? 3.0 : 7.0);
#else
    GatherSquare(TargetTexel() * 0.25 + stride * 0.3);
#endif
    color = vec4(colorSum / cocAndWeightSum.y, 1.0);
#ifdef WRITES_COC
    layerCoC = vec4(cocAndWeightSum.x / cocAndWeightSum.y);
#endif
#endif
}
#endif
