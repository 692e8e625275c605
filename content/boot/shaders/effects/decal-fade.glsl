#pragma shader "Hidden/Effects/DecalFade"
#pragma keywords HAS_MainTex
#pragma pass Overlay test=Always write=off cull=Off blend=alpha
// A texture over the whole frame. If it is missing, nothing shows.
#include "effects/screen.glsl"

uniform float _AlphaScale;
uniform vec4 _Color;

#ifdef FRAGMENT
void main()
{
#ifdef HAS_MainTex
    vec4 decal = texture(_MainTex, uv);
    color = vec4(decal.rgb + ToLinear(_Color.rgb), Saturate(decal.a * _AlphaScale));
#else
    color = vec4(0.0);
#endif
}
#endif
