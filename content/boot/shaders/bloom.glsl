#pragma shader "Hidden/Bloom"
#pragma keywords QUARTER
#pragma pass Prefilter test=Always write=off cull=Off
#pragma pass Down test=Always write=off cull=Off
#pragma pass Up test=Always write=off cull=Off blend=SrcAlpha,OneMinusSrcAlpha
// Extracts the bright parts of the image, then blurs them by downsampling and upsampling.
#include "stage.glsl"

uniform sampler2D _MainTex;
uniform vec4 _MainTex_TexelSize;
uniform vec4 _BloomParams; // threshold, soft knee, scatter, maximum value
VARY vec2 uv;

#ifdef VERTEX
void main() { uv = vertexUv.xy; gl_Position = ToClip(WorldPosition(vertexPosition)); }
#else
out vec4 color;
vec3 At(float x, float y) { return min(texture(_MainTex, uv + _MainTex_TexelSize.xy * vec2(x, y)).rgb, vec3(_BloomParams.w)); }
void main()
{
#if PASS == 0
#ifdef QUARTER
    vec3 c = (At(-1, -1) + At(1, -1) + At(-1, 1) + At(1, 1)) * 0.25;
#else
    vec3 c = At(0, 0);
#endif
    float bright = max(c.r, max(c.g, c.b)), soft = clamp(bright - _BloomParams.x + _BloomParams.y, 0.0, 2.0 * _BloomParams.y);
    soft = soft * soft / (4.0 * _BloomParams.y + 1e-4);
    color = vec4(c * max(bright - _BloomParams.x, soft) / max(bright, 1e-4), 1.0);
#elif PASS == 1
    color = vec4((At(-1, -1) + At(1, -1) + At(-1, 1) + At(1, 1)) * 0.25, 1.0);
#else
    color = vec4((At(-0.5, -0.5) + At(0.5, -0.5) + At(-0.5, 0.5) + At(0.5, 0.5)) * 0.25, _BloomParams.z);
#endif
}
#endif
