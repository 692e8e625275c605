#pragma shader "Stage/MotionShadow"
#pragma property color _Color 0.5 0.7 1 0.5
#pragma queue Transparent
#pragma tag RenderType Transparent
#pragma pass MotionOnlyDepth mask=0
#pragma pass MotionBlend blend=alpha write=off test=LessEqual
// A ghost for objects on the layer "MotionShadow". Its depth is drawn first, so it does not show through itself.
#include "stage.glsl"

uniform vec4 _Color;
VARY vec4 tint;

#ifdef VERTEX
void main()
{
    vec3 world = WorldPosition(vertexPosition);
    float edge = 1.0 - abs(dot(WorldNormal(vertexNormal), TowardsCamera(world)));
    tint = vec4(ToLinear(_Color.rgb), _Color.a * (0.6 + 0.4 * edge));
    gl_Position = ToClip(world);
}
#else
out vec4 color;
void main() { color = tint; }
#endif
