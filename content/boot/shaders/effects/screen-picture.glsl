#pragma shader "Effect/ScreenPicture"
#pragma property texture _MainTex white
#pragma pass Forward test=Always write=off cull=Off
// A material for PostScreenRender: its texture over the frame, tinted and faded by the vertex colour.
#include "stage.glsl"

uniform sampler2D _MainTex, _CameraOpaqueTexture;
VARY vec2 uv;
flat VARY vec4 tint;

#ifdef VERTEX
void main()
{
    uv = vertexUv.xy;
    tint = vec4(ToLinear(vertexColor.rgb), vertexColor.a);
    gl_Position = ToClip(WorldPosition(vertexPosition));
}
#else
out vec4 color;
void main()
{
    vec4 picture = texture(_MainTex, uv) * tint;
    color = vec4(mix(texelFetch(_CameraOpaqueTexture, ivec2(gl_FragCoord.xy), 0).rgb, picture.rgb, picture.a), 1.0);
}
#endif
