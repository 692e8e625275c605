#pragma shader "Sample/Distance"
#pragma tag RenderType Opaque
#pragma queue 2400
#pragma pass Forward
// Mountains beyond the fog's end. The alpha of a vertex says how far it stands out of the haze; weather hides it.
#include "stage.glsl"
#include "atmosphere.glsl"

uniform vec4 _GlobalSceneColor, _GlobalSceneMainLightColor;
VARY vec3 shade;

#ifdef VERTEX
void main()
{
    vec3 world = WorldPosition(vertexPosition);
    vec3 sun = _GlobalSceneMainLightColor.rgb * mix(vec3(1.0), _Twilight.rgb * 2.0, _Twilight.a);
    vec3 light = _GlobalSceneColor.rgb * 0.6 + sun * 0.45 * max(dot(WorldNormal(vertexNormal), _MainLightDirection.xyz), 0.0);
    vec3 own = ToLinear(vertexColor.rgb) * light * (1.0 - 0.6 * _GlobalT2CD2N) * mix(vec3(1.0), vec3(1.0, 0.55, 0.75), _Twilight.a);
    shade = mix(_FogLight.rgb, own, vertexColor.a * (1.0 - _GlobalSkyChange) * FogClearness(mix(_CameraPosition.xyz, world, 0.2)));
    gl_Position = ToClip(world);
}
#else
out vec4 color;
void main() { color = vec4(shade, 1.0); }
#endif
