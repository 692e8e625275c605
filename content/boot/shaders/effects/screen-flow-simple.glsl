#pragma shader "Hidden/Effects/ScreenFlowSimple"
#pragma pass Overlay test=Always write=off cull=Off blend=alpha
// Scrolls a texture over the frame.
#include "effects/screen.glsl"

uniform vec4 _ParamsVec; // the speed, and the opacity

#ifdef FRAGMENT
void main()
{
    color = texture(_MainTex, uv + fract(_ParamsVec.xy * _Time.y));
    color.a = Saturate(color.a * _ParamsVec.z);
}
#endif
