// Shared by the blurs that smear the frame along a line in a single draw. They declare the keyword PELOR_QUALITY_MID.
#include "effects/screen.glsl"

#ifdef FRAGMENT
// On the lower quality tiers, all but the shortest lines take unfiltered samples, which cost a software driver half.
#ifdef PELOR_QUALITY_MID
const float Spacing = 2.0, MostSamples = 20.0, MostFilteredSamples = 4.0;
#else
const float Spacing = 1.25, MostSamples = 96.0, MostFilteredSamples = 96.0;
#endif

// A smear fades out towards both ends. With even weights it would look like two copies of every edge.
float Taper(float along) { return min(along * (1.0 - along), 0.2); }

// The average of the frame along a line, from samples Spacing pixels apart. On a line too long for that, neighbouring
// pixels shift their samples by different amounts, which hides the gaps between them.
vec3 Streak(vec2 from, vec2 to)
{
    vec2 size = _MainTex_TexelSize.zw;
    vec2 line = to - from;
    float pixels = length(line * size);
    float count = clamp(ceil(pixels / Spacing), 1.0, MostSamples);
    float noise = fract(52.9829189 * fract(dot(gl_FragCoord.xy, vec2(0.06711056, 0.00583715))));
    float stride = 1.0 / count;
    float along = stride * mix(0.5, noise, Saturate(pixels * stride - 1.5));

    vec4 sum = vec4(0.0);
    for (; count <= MostFilteredSamples && along < 1.0; along += stride)
        sum += vec4(Tap(_MainTex, from + line * along), 1.0) * Taper(along);
#ifdef PELOR_QUALITY_MID
    vec2 start = from * size, span = line * size, last = size - 1.0;
    for (; along < 1.0; along += stride)
        sum += vec4(texelFetch(_MainTex, ivec2(clamp(start + span * along, vec2(0.0), last)), 0).rgb, 1.0) * Taper(along);
#endif
    return sum.rgb / sum.a;
}
#endif
