#pragma shader "Hidden/UI/Emoji"
#pragma property texture _MainTex white
#pragma property color _Color 1 1 1 1
#pragma property float _CellWidth 94
#pragma property float _RowAmount 21
#pragma keywords UI_SIMULATE_GAMMA EMOJI_ANIMATION
#pragma queue Transparent
#pragma tag RenderType Transparent
#pragma pass Forward blend=alpha test=LessEqual write=off cull=Off
// Inline sprites from a sheet of square cells. Frames run to the right and wrap to the start of the next row down.
#define CUSTOM_VERTEX
#include "canvas.glsl"

uniform sampler2D _MainTex;

#ifdef VERTEX
uniform float _CellWidth; // in pixels
uniform float _RowAmount; // cells per row
uniform vec4 _MainTex_TexelSize; // of the whole texture, also where the quality tier drops mipmaps

void main()
{
    CanvasVertex();
#ifdef EMOJI_ANIMATION
    // The normal holds the frame count and the frames per second. The second UV's x is 1 on the quad's right edge.
    vec2 cell = max(_CellWidth, 1.0) * _MainTex_TexelSize.xy;
    int perRow = max(int(_RowAmount), 1);
    int frame = int(mod(floor(_Time.y * vertexNormal.y) + 0.5, max(vertexNormal.x, 1.0)));
    int first = int(floor(uv.x / cell.x + 0.5 - vertexUv2.x));
    if (frame > 0) uv += vec2((first + frame) % perRow - first, -((first + frame) / perRow)) * cell;
#endif
}
#else
void main() { Show(Sampled(texture(_MainTex, uv)) * tint); }
#endif
