#pragma shader "Hidden/Effects/WaveDistortion"
#pragma pass Waver test=Always write=off cull=Off
// Shifts the frame by a noise that rises like hot air.
#include "effects/screen.glsl"

uniform sampler2D _NoiseTex;
uniform float _UVScale, _NoiseTimeScale;

#ifdef FRAGMENT
void main()
{
    vec2 shift = texture(_NoiseTex, uv * Aspect() - fract(vec2(0.2, 1.0) * _NoiseTimeScale * _Time.y)).rg - 0.5;
    color = vec4(Tap(_MainTex, uv + shift * _UVScale), 1.0);
}
#endif
