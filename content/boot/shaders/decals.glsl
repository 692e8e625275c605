// The six decals of a face. Their colours are linear and premultiplied by their coverage.
#define REGION(k) uniform sampler2D _Mask##k; uniform vec4 _Mask##k##_ST, _Chanel##k, _Color##k; uniform float _Roughness##k;
REGION(9) REGION(10) REGION(11) REGION(12) REGION(13) REGION(14)
uniform vec4 _UVMatrixRS12, _UVMatrixT12;

struct Decals { vec4 color; float smoothness; };

void Lay(inout Decals below, sampler2D mask, vec2 at, vec4 channels, vec4 tint, float smoothness)
{
    vec2 inside = step(vec2(0.0), at) * step(at, vec2(1.0));
    float coverage = clamp(dot(texture(mask, at), channels) * tint.a, 0.0, 1.0) * inside.x * inside.y;
    below.color = mix(below.color, vec4(ToLinearQuickly(clamp(tint.rgb, 0.0, 1.0)), 1.0), coverage);
    below.smoothness = mix(below.smoothness, smoothness, coverage);
}

#define LAY(decals, k, at) Lay(decals, _Mask##k, at, _Chanel##k, _Color##k, _Roughness##k)
#define PLACED(k, uv) (uv * _Mask##k##_ST.xy + _Mask##k##_ST.zw)

void LayIris(inout Decals decals, vec2 uv) { LAY(decals, 13, PLACED(13, uv)); }

// All regions but the iris, from the skin outwards.
void LayMakeUp(inout Decals decals, vec2 uv)
{
    LAY(decals, 12, vec2(dot(_UVMatrixRS12.xy, uv), dot(_UVMatrixRS12.zw, uv)) + _UVMatrixT12.xy);
    LAY(decals, 9, PLACED(9, uv));
    LAY(decals, 10, PLACED(10, uv));
    LAY(decals, 11, PLACED(11, uv));
    LAY(decals, 14, PLACED(14, uv));
}
