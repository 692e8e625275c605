#pragma shader "UI/TextOutline"
#pragma property texture _MainTex white
#pragma property color _Color 1 1 1 1
#pragma keywords UI_SIMULATE_GAMMA
#pragma queue Transparent
#pragma tag RenderType Transparent
#pragma pass Forward blend=alpha test=LessEqual write=off cull=Off
// Draws a glyph with its outline in one quad, which must be larger than the glyph by the outline's width.
#define CUSTOM_VERTEX
#include "canvas.glsl"

VARY vec4 glyph; // the glyph's UV rectangle, as two opposite corners
VARY vec4 outlineColor;
VARY vec2 outlineWidth; // in UV units

#ifdef VERTEX
void main()
{
    CanvasVertex();
    glyph = vec4(min(vertexTangent.xy, vertexTangent.zw), max(vertexTangent.xy, vertexTangent.zw));
    outlineColor = Authored(vertexUv2);
    outlineWidth = vertexUv3.xy;
}
#else
uniform sampler2D _MainTex;

// The rectangle's border is transparent, so clamping to it keeps neighbours in the atlas out.
float Coverage(vec2 at)
{
    vec2 inset = 0.5 / vec2(textureSize(_MainTex, 0));
    return textureLod(_MainTex, clamp(at, glyph.xy + inset, glyph.zw - inset), 0.0).a;
}

void main()
{
    float ink = Coverage(uv);
    float around = ink;
    for (int i = 0; i < 12; i++)
        around = max(around, Coverage(uv + outlineWidth * vec2(cos(float(i) * 0.5236), sin(float(i) * 0.5236))));
    float behind = around * outlineColor.a * (1.0 - ink);
    float alpha = ink + behind;
    Show(vec4((tint.rgb * ink + outlineColor.rgb * behind) / max(alpha, 0.001), alpha * tint.a));
}
#endif
