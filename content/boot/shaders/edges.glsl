#pragma shader "Hidden/Edges"
#pragma pass Filter test=Always write=off cull=Off
// Anti-aliases an sRGB image by finding the direction of each edge and blurring along it.
#include "stage.glsl"

uniform sampler2D _MainTex;
uniform vec4 _MainTex_TexelSize;
VARY vec2 uv;

#ifdef VERTEX
void main() { uv = vertexUv.xy; gl_Position = ToClip(WorldPosition(vertexPosition)); }
#else
out vec4 color;

vec3 At(vec2 off) { return textureLod(_MainTex, uv + off * _MainTex_TexelSize.xy, 0.0).rgb; }

// A software rasterizer fetches single texels several times faster than it filters.
float Brightness(ivec2 here, int x, int y)
{
    ivec2 place = clamp(here + ivec2(x, y), ivec2(0), ivec2(_MainTex_TexelSize.zw) - 1);
    return dot(texelFetch(_MainTex, place, 0).rgb, vec3(0.45, 0.4, 0.15));
}

void main()
{
    ivec2 here = ivec2(uv * _MainTex_TexelSize.zw);
    float rising = Brightness(here, 1, 1) - Brightness(here, -1, -1), falling = Brightness(here, 1, -1) - Brightness(here, -1, 1);
    vec2 along = vec2(falling - rising, rising + falling);
    float contrast = max(abs(along.x), abs(along.y));
    along /= contrast + 1e-9;
    // The closer an edge is to an axis, the longer its steps.
    float slant = min(abs(along.x), abs(along.y)), reach = mix(1.5, 0.5, min(slant * 1.6, 1.0));
    along *= reach * smoothstep(0.06, 0.18, contrast);
    color = vec4((At(along) + At(-along)) * 0.5, 1.0);
}
#endif
