// Lighting that only characters have. It is computed per vertex, so that it costs the scene's pixels nothing.
// It needs "character-effects.glsl" before it.
uniform vec4 _GlobalCharacterColor, _GlobalSkinColor, _GlobalCharacterFillLightDir, _GlobalCharacterFillLightColor;
uniform float _LightFactorForCharacter, _SkinDirectionLightFactor, _Skin;
uniform vec4 _BackLightColor, _BackLightDirOffset; // x and y move it right and up from straight behind

vec3 CharacterDaylight() { return mix(_GlobalCharacterColor.rgb * _LightFactorForCharacter, _GlobalSkinColor.rgb * _SkinDirectionLightFactor, _Skin); }
vec3 FillLight(vec3 normal) { return _GlobalCharacterFillLightColor.rgb * max(dot(normal, _GlobalCharacterFillLightDir.xyz), 0.0); }

// The rim light: the scene's back light plus hit flashes.
vec3 CharacterRim(vec3 world, vec3 normal)
{
    vec3 view = normalize(_CameraPosition.xyz - world), behind = normalize(_BackLightDirOffset.xyz * mat3(_WorldToView) - view);
    float edge = clamp(1.0 - dot(normal, view), 1e-4, 1.0);
    vec3 back = ToLinear(_BackLightColor.rgb) * (edge * edge * (dot(normal, behind) * 0.5 + 0.5));
    return back + RimFlash(edge);
}
