#pragma shader "Hidden/Panorama"
#pragma pass Forward test=Always write=off cull=Off
// Draws one side of a cube from a panorama: a picture of all directions, twice as wide as high, with the front in its
// middle.
#include "stage.glsl"

uniform sampler2D _MainTex;
uniform vec4 _Front, _Up;
VARY vec3 ray;

#ifdef VERTEX
void main()
{
    gl_Position = vec4(vertexPosition.xy, 0.0, 1.0);
    ray = _Front.xyz + vertexPosition.x * cross(_Up.xyz, _Front.xyz) + vertexPosition.y * _Up.xyz;
}
#else
out vec4 color;
void main()
{
    vec3 r = normalize(ray);
    color = textureLod(_MainTex, vec2(atan(r.x, r.z) / 6.2831853, asin(clamp(r.y, -1.0, 1.0)) / 3.1415927) + 0.5, 0.0);
}
#endif
