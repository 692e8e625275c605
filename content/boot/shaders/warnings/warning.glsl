// Shared code of the ground warnings. A shape is given by distances on a square that reaches 0.5 from its centre.
#include "stage.glsl"

uniform vec4 _Color, _EdgeColor;
uniform float _FillRange, _FillEdgeWidth;
VARY vec2 place; // x to the right, y forward
flat VARY vec3 areaColor, edgeColor; // linear

#ifdef VERTEX
void main()
{
    place = vertexPosition.xz;
    areaColor = ToLinear(_Color.rgb);
    edgeColor = ToLinear(_EdgeColor.rgb);
    // Moving along the line of sight keeps the shape's place on the screen, and lifts it over the bumps between two
    // of its vertices.
    vec3 world = WorldPosition(vertexPosition);
    float lift = min(0.12, 0.5 * distance(_CameraPosition.xyz, world));
    gl_Position = ToClip(world + TowardsCamera(world) * lift + vec3(0.0, 0.02, 0.0));
}
#else
// 1 where the distance is positive and 0 where it is negative, blended over one pixel.
float Covered(float distance) { return clamp(distance / max(fwidth(distance), 1e-6) + 0.5, 0.0, 1.0); }

vec4 Over(vec4 below, vec3 tint, float alpha) { return mix(below, vec4(tint, 1.0), alpha); }

// "inside" is the distance to the outline, "filled" the distance behind the front of the fill, and "edge" the width of
// the outline there. Returns a colour that is premultiplied by its alpha.
vec4 Warning(float inside, float filled, float edge)
{
    float glow = max(_FillEdgeWidth, 1e-4) * 3.5;
    float front = Covered(filled) * step(1e-5, _FillRange);

    // A dark base keeps the colours the same on grass, sand and snow.
    vec4 paint = Over(vec4(0.0), areaColor * 0.4, 0.62);
    paint = Over(paint, areaColor, 0.5 * exp(-max(inside, 0.0) / glow));
    paint = Over(paint, areaColor, front * (0.5 + 0.4 * exp(-max(filled, 0.0) / glow)));
    paint = Over(paint, edgeColor, front * Covered(_FillEdgeWidth * 0.45 - filled) * 0.85);

    // The outline is a bright line between two lines of the area's colour.
    paint = Over(paint, areaColor * 0.8, Covered(edge - inside) * 0.95);
    paint = Over(paint, edgeColor * 1.2, Covered(edge * 0.75 - inside) * Covered(inside - edge * 0.25));
    return paint * Covered(inside) * _Color.a;
}
#endif
