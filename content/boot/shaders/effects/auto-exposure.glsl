#pragma shader "Hidden/Effects/AutoExposure"
#pragma pass FirstReduction test=Always write=off cull=Off
#pragma pass Reduction test=Always write=off cull=Off
#pragma pass Exposure test=Always write=off cull=Off
#pragma pass Copy test=Always write=off cull=Off
// Averages the frame's luminance in stops. Red holds the average and green the share of texels that are not padding.
#include "effects/screen.glsl"

uniform sampler2D _Tex0; // the frame or the atlas that is reduced
uniform sampler2D _Tex1; // the atlas with the last result
uniform vec4 _CoordParams1; // a texel of the frame in x and y
uniform vec4 _CoordParams2; // a texel of the atlas, and the place of the result
uniform vec4 _Param1; // the range of the input in stops above middle grey, and the range of the average
uniform vec4 _Param2; // the shares of a rise and of a fall to follow now, the wanted luminance, the share to correct

#ifdef FRAGMENT
// Four bilinear samples average a block of four by four texels.
vec3 Block(vec2 texel)
{
    vec2 other = vec2(texel.x, -texel.y);
    return (Tap(_Tex0, uv - texel) + Tap(_Tex0, uv + texel) + Tap(_Tex0, uv - other) + Tap(_Tex0, uv + other)) * 0.25;
}

void main()
{
#if PASS == 0
    const float middleGrey = -2.474;
    float stops = log2(max(dot(Block(_CoordParams1.xy), vec3(0.2126, 0.7152, 0.0722)), 1e-6));
    color = vec4(clamp(stops - middleGrey, _Param1.x, _Param1.y) + middleGrey, 1.0, 0.0, 0.0);
#elif PASS == 1
    color = vec4(Block(_CoordParams2.xy), 0.0);
#elif PASS == 2
    vec2 block = Block(_CoordParams2.xy).rg;
    float measured = clamp(block.r / max(block.g, 1e-4) * _Param2.w, _Param1.z, _Param1.w);
    float last = texelFetch(_Tex1, textureSize(_Tex1, 0) - 1, 0).g;
    float adapted = mix(last, measured, measured > last ? _Param2.x : _Param2.y);
    color = vec4(exp2(_Param2.z - adapted), adapted, 0.0, 0.0);
#else
    color = texelFetch(_Tex0, ivec2(gl_FragCoord.xy), 0);
#endif
}
#endif
