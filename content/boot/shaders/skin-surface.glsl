// The colour, sheen and soft glow of skin, for the shaders that extend the lit one.
uniform vec4 _FashionDiffuseColorA, _SpecColor;
uniform float _RoughnessA, _DiffuseAddFactor;

// Turns a share of the surface, from 0 to 1, into skin.
void PaintSkin(inout Surface s, float share)
{
    s.albedo *= ToLinear(mix(vec3(1.0), _FashionDiffuseColorA.rgb, share));
    s.specular = mix(s.specular, _SpecColor.rgb * 0.04, share);
    s.smoothness = mix(s.smoothness, _RoughnessA, share);
    // Light that has scattered below the surface keeps the shaded side warm.
    s.emission += s.albedo * vec3(0.16, 0.09, 0.07) * (_DiffuseAddFactor * share);
}
