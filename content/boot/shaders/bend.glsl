// How the bend texture stores a horizontal vector: red, green and blue are its shares of three directions, 120 degrees
// apart. Black is then no bend, and filtering and blending work on the stored values.
const mat3x2 BendAxes = mat3x2(0.0, 1.0, 0.866025, -0.5, -0.866025, -0.5) * 1.154701;

vec2 DecodeBend(vec3 stored) { return BendAxes * stored; }

vec3 EncodeBend(vec2 bend)
{
    vec3 shares = bend * BendAxes * 0.5;
    return shares - min(shares.r, min(shares.g, shares.b));
}
