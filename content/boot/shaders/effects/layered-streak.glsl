// Shared by the directional and the radial layered blur. STEP is the pass's number among the ten of either.
#include "effects/pyramid.glsl"

#ifdef FRAGMENT
// Blurs to both sides of the pixel, as far as the given number of this layer's texels.
vec3 Smear(vec2 direction, float reach, float samplesASide)
{
    vec2 end = direction * TargetTexel() * reach;
    vec4 sum = vec4(0.0);
    for (float i = -samplesASide; i <= samplesASide; i++)
        sum += vec4(Tap(_MainTex, uv + end * i / samplesASide), 1.0) * Bell(0.8 * i / samplesASide);
    return sum.rgb / sum.a;
}

// The passes that blur one layer. The smear along the direction reaches no farther than the limit, in texels.
vec3 BlurLayer(vec2 along, float coc, float limit)
{
    float size = KernelSize(coc) * _BlurR;
#if STEP == 0
    vec2 offset = along * TargetTexel() * 0.5 * size;
    return (Tap(_MainTex, uv - offset) + Tap(_MainTex, uv + offset)) * 0.5;
#elif STEP == 5 || STEP == 6
    return Smear(vec2(-along.y, along.x), size * (STEP == 5 ? 1.0 : 2.2), 2.0);
#else
    return Smear(along, min(size * 3.93, limit), 4.0);
#endif
}
#endif
