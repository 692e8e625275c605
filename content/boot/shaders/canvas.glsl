// Shared code of the UI shaders. They blend in sRGB space on the screen, and in linear space in the scene.
#include "stage.glsl"

uniform vec4 _Color;
VARY vec2 uv;
VARY vec4 tint;

// Converts an sRGB colour to the space in which blending happens.
vec4 Authored(vec4 c)
{
#ifndef UI_SIMULATE_GAMMA
    c.rgb = ToLinear(c.rgb);
#endif
    return c;
}

#ifdef VERTEX
void CanvasVertex()
{
    uv = vertexUv.xy;
    tint = Authored(vertexColor * _Color);
    gl_Position = ToClip(WorldPosition(vertexPosition));
}

// A shader that defines CUSTOM_VERTEX supplies its own main, which calls CanvasVertex first.
#ifndef CUSTOM_VERTEX
void main() { CanvasVertex(); }
#endif
#else
out vec4 color;

// Converts a sampled, linear colour to the space in which blending happens.
vec4 Sampled(vec4 c)
{
#ifdef UI_SIMULATE_GAMMA
    c.rgb = ToGamma(c.rgb);
#endif
    return c;
}

// Tiles a texture without seams, regardless of its wrap mode.
vec4 Repeated(sampler2D picture, vec2 at) { return Sampled(textureGrad(picture, fract(at), dFdx(at), dFdy(at))); }

void Show(vec4 c)
{
    if (c.a < 0.001) discard; // so that a mask writes the stencil only where its image is visible
    color = c;
}
#endif
