// Shared by the screen effects: the vertex stage of a full-screen draw, and ways to sample a frame.
#include "stage.glsl"

uniform sampler2D _MainTex;
uniform vec4 _MainTex_TexelSize;
VARY vec2 uv;

#ifdef VERTEX
void main() { uv = vertexUv.xy; gl_Position = ToClip(WorldPosition(vertexPosition)); }
#else
layout(location = 0) out vec4 color;

float Saturate(float value) { return clamp(value, 0.0, 1.0); }

// The size of one pixel of the render target, in texture coordinates.
vec2 TargetTexel() { return abs(vec2(dFdx(uv.x), dFdy(uv.y))); }

// Multiplying texture coordinates by this gives units of the screen's height along both axes.
vec2 Aspect() { return vec2(_ScreenSize.x * _ScreenSize.w, 1.0); }

// 0 in the middle of the screen and 1 along its border, with rounded corners.
float BorderCloseness()
{
    vec2 square = (uv * 2.0 - 1.0) * (uv * 2.0 - 1.0);
    return sqrt(length(square));
}

vec3 Tap(sampler2D map, vec2 at) { return textureLod(map, at, 0.0).rgb; }

// The frame's own pixel, for a draw whose target has the frame's size. It is much cheaper than a filtered sample.
vec3 FramePixel() { return texelFetch(_MainTex, ivec2(gl_FragCoord.xy), 0).rgb; }

// Cubic B-spline filtering from four bilinear samples. A small texture is enlarged without blocks or creases.
vec3 Bicubic(sampler2D map, vec2 at)
{
    vec2 size = vec2(textureSize(map, 0));
    vec2 texel = at * size - 0.5;
    vec2 f = fract(texel);
    vec2 g = 1.0 - f;
    vec2 inner = 4.0 - 6.0 * f * f + 3.0 * f * f * f;
    vec2 low = g * g * g + inner;
    vec2 high = 6.0 - low;
    vec2 a = (texel - f - 0.5 + inner / low) / size;
    vec2 b = (texel - f + 1.5 + f * f * f / high) / size;
    high /= 6.0;
    return mix(mix(Tap(map, a), Tap(map, vec2(b.x, a.y)), high.x), mix(Tap(map, vec2(a.x, b.y)), Tap(map, b), high.x), high.y);
}
#endif
