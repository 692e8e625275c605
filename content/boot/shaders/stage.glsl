// The base of every shader: vertex attributes, coordinate transforms and colour space conversion.
uniform mat4 _ObjectToWorld, _WorldToClip, _WorldToView, _ViewToClip;
uniform vec4 _CameraPosition;
uniform vec4 _OrthographicView; // for an orthographic camera the direction towards it and 1, else zero
uniform vec4 _ScreenSize; // width, height, and one over each
uniform vec4 _Time; // seconds / 20, * 1, * 2, * 3

// Returns the direction from which the camera sees a point.
vec3 TowardsCamera(vec3 world)
{
    return normalize(_CameraPosition.xyz - world) * (1.0 - _OrthographicView.w) + _OrthographicView.xyz;
}

// The power of 2.4 is made of square roots, which cost a software driver far less than a logarithm. Its error is 0.05 %
// up to a value of 8.
vec3 ToLinear(vec3 c)
{
    vec3 x = max(c + 0.055, 0.0) / 1.055, root = sqrt(x);
    vec3 power = x * x * (0.498543 * sqrt(root) + 0.579778 * root - 0.014625 * x - 0.063696);
    return mix(c / 12.92, power, step(0.04045, c));
}

// Fast approximations for per-pixel use on values from 0 to 1. The error is below a quarter of an 8-bit step.
vec3 ToLinearQuickly(vec3 c)
{
    return mix(c / 12.92, 0.001184 + c * (0.025535 + c * (0.575554 + c * (0.499524 - c * 0.101797))), greaterThan(c, vec3(0.04045)));
}
vec3 ToGamma(vec3 c)
{
    c = clamp(c, 0.0, 1.0);
    vec3 root = sqrt(c);
    return mix(c * 12.92, 0.316802 * sqrt(root) + 0.810735 * root - 0.046746 * c - 0.080791, greaterThan(c, vec3(0.0031308)));
}

// The brightness of an sRGB colour, by which the edge filter finds edges.
float EdgeBrightness(vec3 c) { return dot(c, vec3(0.45, 0.4, 0.15)); }

#ifdef VERTEX
// What draws a mesh once more at the same depth, in a pass or a shader of its own, must get the very same positions.
invariant gl_Position;

layout(location = 0) in vec3 vertexPosition;
layout(location = 1) in vec3 vertexNormal;
layout(location = 2) in vec4 vertexTangent;
layout(location = 3) in vec4 vertexColor;
layout(location = 4) in vec4 vertexUv;
layout(location = 5) in vec4 vertexUv2;
layout(location = 6) in vec4 vertexUv3;
layout(location = 7) in vec4 vertexUv4;

#ifdef SKINNED
layout(location = 8) in vec4 vertexBones;
layout(location = 9) in vec4 vertexWeights;
layout(std140) uniform Bones { mat4 bones[MAX_BONES]; };
uniform float _SkinWeights; // the maximum number of bones per vertex
mat4 ObjectToWorld()
{
    ivec4 b = min(ivec4(vertexBones), MAX_BONES - 1);
    if (_SkinWeights < 1.5) return bones[b.x];
    if (_SkinWeights < 2.5) return (bones[b.x] * vertexWeights.x + bones[b.y] * vertexWeights.y) / (vertexWeights.x + vertexWeights.y);
    return bones[b.x] * vertexWeights.x + bones[b.y] * vertexWeights.y + bones[b.z] * vertexWeights.z + bones[b.w] * vertexWeights.w;
}
#else
mat4 ObjectToWorld() { return _ObjectToWorld; }
#endif

#ifdef CLIPPED
uniform vec4 _ClipRect; // left, bottom, right, top in the object's space
out float gl_ClipDistance[4];
void Clip(vec3 p)
{
    gl_ClipDistance[0] = p.x - _ClipRect.x; gl_ClipDistance[1] = p.y - _ClipRect.y;
    gl_ClipDistance[2] = _ClipRect.z - p.x; gl_ClipDistance[3] = _ClipRect.w - p.y;
}
#else
void Clip(vec3 p) { }
#endif

// Transforms a position to world space, and applies the clip rectangle of a canvas if there is one.
vec3 WorldPosition(vec3 p) { Clip(p); return (ObjectToWorld() * vec4(p, 1.0)).xyz; }
vec4 ToClip(vec3 world) { return _WorldToClip * vec4(world, 1.0); }

// Transforms a normal to world space, correctly also under non-uniform scale. In an object without thickness, those that
// lie in its plane vanish and turn upwards.
vec3 WorldNormal(vec3 n)
{
    mat3 m = mat3(ObjectToWorld());
    float side = dot(m[0], cross(m[1], m[2])) < 0.0 ? -1.0 : 1.0;
    return normalize(mat3(cross(m[1], m[2]), cross(m[2], m[0]), cross(m[0], m[1])) * n * side + vec3(0.0, 1e-15, 0.0));
}
#endif
