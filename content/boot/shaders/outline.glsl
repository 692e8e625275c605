#pragma shader "Outline"
#pragma property color _OutlineColor 0 0 0 1
#pragma property float _OutlineWidth 1
#pragma keywords LOD_FADE_CROSSFADE CHARACTOR_DISSOLVE_ON
#pragma queue Geometry+10
#pragma tag RenderType Opaque
#pragma pass Forward cull=Front blend=alpha
// An outline of constant screen width, made of the model's back faces pushed outwards.
#include "stage.glsl"

uniform vec4 _OutlineColor;
uniform float _OutlineWidth; // pixels at a screen height of 720
VARY vec2 uv;

#ifdef VERTEX
void main()
{
    uv = vertexUv.xy;
    gl_Position = ToClip(WorldPosition(vertexPosition));
    vec2 out2 = (mat3(_WorldToClip) * WorldNormal(vertexNormal)).xy;
    out2.x *= _ScreenSize.x * _ScreenSize.w; // corrects for the aspect ratio
    float length2 = length(out2);
    if (length2 > 1e-4) gl_Position.xy += out2 / length2 * vec2(_ScreenSize.y * _ScreenSize.z, 1.0) * _OutlineWidth * 2.0 / 720.0 * gl_Position.w;
}
#else
#include "fades.glsl"
#include "character-effects.glsl"

out vec4 color;
void main()
{
    Erode(uv);
    Dither(); // or the hull would show through a fading model as a solid silhouette
    color = vec4(ToLinear(_OutlineColor.rgb), _OutlineColor.a);
}
#endif
