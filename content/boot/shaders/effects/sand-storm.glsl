#pragma shader "Hidden/Effects/SandStorm"
#pragma pass Overlay test=Always write=off cull=Off blend=alpha
// Four layers of dust, one for each channel of the noise. The finer ones are nearer, faster and drawn out by the wind.
#include "effects/screen.glsl"

uniform vec4 _Noise; // the weight of each layer
uniform vec4 _Speed, _Color;

#ifdef FRAGMENT
void main()
{
    float speed = length(_Speed.xy);
    vec2 wind = speed > 0.0 ? normalize(_Speed.xy * vec2(1.0, 0.4)) : vec2(1.0, 0.0);
    vec2 at = mat2(wind.x, -wind.y, wind.y, wind.x) * (uv * Aspect());
    float blown = speed * _Time.y;
    vec4 layers;
    layers.r = texture(_MainTex, at * vec2(0.3, 0.6) + vec2(fract(blown * 0.11), 0.0)).r;
    at.y += layers.r * 0.08; // gusts bend the finer layers
    layers.g = texture(_MainTex, at * vec2(0.4, 1.3) + vec2(fract(blown * 0.23), 0.0)).g;
    layers.b = texture(_MainTex, at * vec2(0.35, 2.2) + vec2(fract(blown * 0.31), 0.0)).b;
    layers.a = texture(_MainTex, at * vec2(1.3, 14.0) + vec2(fract(blown * 0.97), 0.0)).a;

    float total = max(dot(_Noise, vec4(1.0)), 1e-3);
    float density = smoothstep(0.34, 0.66, dot(_Noise, layers) / total + (0.5 - uv.y) * 0.08); // thicker near the ground
    vec3 sand = any(greaterThan(_Color.rgb, vec3(0.0))) ? _Color.rgb : vec3(0.76, 0.64, 0.46);

    // Thick dust is lit on its crests and dark in its folds, and the nearest grains fly past as bright streaks.
    float grains = smoothstep(0.58, 0.95, layers.a) * smoothstep(0.4, 0.6, layers.g);
    float light = 0.45 + 0.55 * density + (layers.b - 0.5) * 1.3 * density + grains * 0.55;
    float depth = _Color.a * sqrt(total) * (1.6 + 9.5 * density + 5.0 * grains);
    color = vec4(ToLinear(sand) * light, 1.0 - exp2(-depth));
}
#endif
