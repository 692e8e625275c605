#pragma shader "Hidden/Edges"
#pragma pass Filter test=Always write=off cull=Off
// Anti-aliases an sRGB image, whose alpha holds the brightness, by finding the direction of each edge and blurring along
// it. It may scale the image at the same time.
#extension GL_ARB_gpu_shader5 : require
#include "stage.glsl"

uniform sampler2D _MainTex;
uniform vec4 _MainTex_TexelSize;
VARY vec2 uv;

#ifdef VERTEX
void main() { uv = vertexUv.xy; gl_Position = ToClip(WorldPosition(vertexPosition)); }
#else
out vec4 color;

void main()
{
    // The four texels around this point, from the upper left clockwise. One gather costs a software rasterizer as little
    // as one texel. The small offset decides for the same four everywhere in an image that is not scaled.
    vec4 around = textureGather(_MainTex, uv + 0.01 * _MainTex_TexelSize.xy, 3);
    float rising = around.y - around.w, falling = around.z - around.x;
    vec2 along = vec2(falling - rising, rising + falling);
    float contrast = max(abs(along.x), abs(along.y));
    along /= contrast + 1e-9;
    // The closer an edge is to an axis, the longer its steps.
    float slant = min(abs(along.x), abs(along.y)), reach = mix(1.5, 0.5, min(slant * 1.6, 1.0));
    along *= reach * smoothstep(0.06, 0.18, contrast) * _MainTex_TexelSize.xy;

    // A software rasterizer leaves a loop once no pixel of a group needs it, so only edges cost a second sample.
    vec3 sum = vec3(0.0);
    float taken = 0.0, wanted = 1.0 + step(0.06, contrast);
    do
    {
        sum += textureLod(_MainTex, uv + along, 0.0).rgb;
        along = -along;
        taken += 1.0;
    } while (taken < wanted);
    color = vec4(sum / taken, 1.0);
}
#endif
