// Shared code of the shaders that draw a character's mesh once more. Each defines Coat, which colours a pixel.
#include "stage.glsl"
#include "atmosphere.glsl"

uniform vec4 _MainTex_ST;
VARY vec2 uv;
VARY vec3 normal, toCamera, paint;
VARY float clearness; // 1 without fog
flat VARY vec4 tint;

#ifdef VERTEX
uniform vec4 _Color;

void main()
{
    vec3 world = WorldPosition(vertexPosition);
    uv = vertexUv.xy * _MainTex_ST.xy + _MainTex_ST.zw;
    normal = WorldNormal(vertexNormal);
    toCamera = TowardsCamera(world);
    paint = ToLinearQuickly(vertexColor.rgb);
    clearness = FogClearness(world);
    tint = vec4(ToLinear(_Color.rgb), _Color.a);
    gl_Position = ToClip(world);
}
#else
#include "fades.glsl"
#include "character-effects.glsl"
out vec4 color;

// "edge" goes from 0 where the surface faces the camera to 1 at the silhouette.
vec4 Coat(float edge);

void main()
{
    color = Coat(clamp(1.0 - abs(dot(normalize(normal), normalize(toCamera))), 1e-4, 1.0));
    Erode(uv); // a coat fades and dissolves with the surface below it
    Dither();
    color.a = clamp(color.a, 0.0, 1.0) * clearness;
#ifdef UI_SIMULATE_GAMMA
    color.rgb = ToGamma(color.rgb);
#endif
}
#endif
