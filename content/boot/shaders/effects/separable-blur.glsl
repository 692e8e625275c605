// One axis of a Gaussian blur with a standard deviation of 1.6 steps.
#include "effects/screen.glsl"

uniform vec4 _Direction; // one step, in texture coordinates

#ifdef FRAGMENT
vec3 BlurAlongAxis()
{
    // The first draw also shrinks the frame. It then averages over each target pixel's whole area: skipping source
    // pixels would make the result flicker whenever the camera moves.
    vec2 texel = TargetTexel();
    float rows = clamp(floor(texel.y * _MainTex_TexelSize.w * 0.5 + 0.25), 1.0, 6.0);
    float reach = rows > 1.0 ? 8.0 : 4.0;
    vec2 stride = _Direction.xy * 4.0 / reach;
    if (rows > 1.0)
        stride.x = max(abs(stride.x), texel.x * 0.15);

    vec4 sum = vec4(0.0);
    for (float row = 0.5; row < rows; row++)
    {
        vec2 middle = uv + vec2(0.0, (row / rows - 0.5) * texel.y);
        for (float i = -reach; i <= reach; i++)
            sum += vec4(Tap(_MainTex, middle + stride * i), 1.0) * exp2(-4.5 * i * i / (reach * reach));
    }
    return sum.rgb / sum.a;
}
#endif
