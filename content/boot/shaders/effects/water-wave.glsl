#pragma shader "Hidden/Effects/WaterWave"
#pragma pass Ripple test=Always write=off cull=Off
// A ring of ripples that refract the frame, and catch a little light on one slope.
#include "effects/screen.glsl"

uniform vec4 _Params1; // the phase per distance and per second, the height, and the ring's width
uniform vec4 _Params2; // the centre, and the ring's radius

#ifdef FRAGMENT
const float LastRadius = 2.25;

void main()
{
    vec2 outwards = (uv - _Params2.xy) * Aspect();
    float radius = max(length(outwards), 1e-4);
    // At its last radius the ring has just left the corner that is farthest from the centre.
    float width = max(_Params1.w, 1e-4);
    float corner = length(max(_Params2.xy, 1.0 - _Params2.xy) * Aspect());
    float front = _Params2.z / LastRadius * (corner + width);
    float ring = 1.0 - smoothstep(0.0, width, abs(radius - front));
    ring *= Saturate(radius * 12.0) * Saturate(front * 12.0); // it rises from a calm centre
    float slope = sin(radius * _Params1.x + _Time.y * _Params1.y) * _Params1.z * ring;
    color = vec4(Tap(_MainTex, uv + outwards / radius * slope / Aspect()) * (1.0 + slope * 14.0), 1.0);
}
#endif
