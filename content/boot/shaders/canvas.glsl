// What the shaders of canvases share. On the screen they blend as encoded colours, as their authors saw them; in the scene as light.
#include "stage.glsl"

uniform vec4 _Color;
VARY vec2 uv;
VARY vec4 tint;

// A colour as an author gave it, ready to blend.
vec4 Authored(vec4 c)
{
#ifndef UI_SIMULATE_GAMMA
    c.rgb = ToLinear(c.rgb);
#endif
    return c;
}

#ifdef VERTEX
void main()
{
    uv = vertexUv.xy;
    tint = Authored(vertexColor * _Color);
    gl_Position = ToClip(WorldPosition(vertexPosition));
}
#else
out vec4 color;

// A colour out of a texture, ready to blend.
vec4 Sampled(vec4 c)
{
#ifdef UI_SIMULATE_GAMMA
    c.rgb = ToGamma(c.rgb);
#endif
    return c;
}

// Repeats a texture whatever its own wrapping is, without a seam.
vec4 Repeated(sampler2D picture, vec2 at) { return Sampled(textureGrad(picture, fract(at), dFdx(at), dFdy(at))); }

void Show(vec4 c)
{
    if (c.a < 0.001) discard; // a mask's stencil takes the picture's shape
    color = c;
}
#endif
