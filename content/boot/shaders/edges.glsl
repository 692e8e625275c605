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
float Brightness(vec2 off) { return dot(At(off), vec3(0.45, 0.4, 0.15)); }

void main()
{
    // Each sample is the average of the four pixels around one corner of this pixel.
    float rising = Brightness(vec2(0.5, 0.5)) - Brightness(vec2(-0.5, -0.5)), falling = Brightness(vec2(0.5, -0.5)) - Brightness(vec2(-0.5, 0.5));
    vec2 along = vec2(falling - rising, rising + falling);
    float contrast = max(abs(along.x), abs(along.y));
    along /= contrast + 1e-9;
    // The closer an edge is to an axis, the longer its steps.
    float slant = min(abs(along.x), abs(along.y)), reach = mix(1.5, 0.5, min(slant * 1.6, 1.0));
    along *= reach * smoothstep(0.03, 0.09, contrast);
    color = vec4(mix(At(vec2(0.0)), (At(along) + At(-along)) * 0.5, 0.75), 1.0);
}
#endif
