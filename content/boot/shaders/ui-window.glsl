#pragma shader "UI/CustomImage"
#pragma property texture _MainTex white
#pragma property color _Color 1 1 1 1
#pragma property vector _PosAndSize 0 0 0 0
#pragma property vector _Offset 0 0 0 0
#pragma keywords UI_SIMULATE_GAMMA
#pragma queue Transparent
#pragma tag RenderType Transparent
#pragma pass Forward blend=alpha test=LessEqual write=off cull=Off
// Shows a part of an image, as a minimap does. All values are in texture coordinates.
#include "canvas.glsl"

#ifndef VERTEX
uniform sampler2D _MainTex;
uniform vec4 _PosAndSize; // lower left corner of the part, and its size; no size: the whole picture
uniform vec4 _Offset;     // x and y move the part

void main()
{
    vec2 size = _PosAndSize.zw == vec2(0.0) ? vec2(1.0) : _PosAndSize.zw;
    Show(Sampled(texture(_MainTex, _PosAndSize.xy + _Offset.xy + uv * size)) * tint);
}
#endif
