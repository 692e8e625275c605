// Lighting that only characters have. It is computed per vertex, so that it costs the scene's pixels nothing.
// It needs "character-effects.glsl" before it.
uniform vec4 _GlobalCharacterColor, _GlobalSkinColor, _GlobalCharacterFillLightDir, _GlobalCharacterFillLightColor;
uniform float _LightFactorForCharacter, _SkinDirectionLightFactor, _Skin;
uniform vec4 _BackLightColor, _BackLightDirOffset; // x and y move it right and up from straight behind
uniform vec4 _GlobalCharacterMainLightColor, _GlobalSkinMainLightColor, _GlobalCharacterGISpecAdjust;
uniform float _GlobalRoleT2CD2N, _GlobalCharacterBrightness;

// Replaces the scene's tint and main light with those of characters or of skin.
void PassCharacterEnvironment()
{
    float factor = mix(_LightFactorForCharacter, _SkinDirectionLightFactor, _Skin);
    vec4 tint = mix(_GlobalCharacterColor, _GlobalSkinColor, _Skin), light = mix(_GlobalCharacterMainLightColor, _GlobalSkinMainLightColor, _Skin);
    PassEnvironment(tint.rgb * factor, light.rgb * factor, _GlobalCharacterGISpecAdjust.xy, _GlobalRoleT2CD2N, light.w);
}

vec3 FillLight(vec3 normal) { return _GlobalCharacterFillLightColor.rgb * max(dot(normal, _GlobalCharacterFillLightDir.xyz), 0.0); }

// The rim light: the scene's back light plus hit flashes.
vec3 CharacterRim(vec3 world, vec3 normal)
{
    vec3 view = normalize(_CameraPosition.xyz - world), behind = normalize(_BackLightDirOffset.xyz * mat3(_WorldToView) - view);
    float edge = clamp(1.0 - dot(normal, view), 1e-4, 1.0);
    vec3 back = ToLinear(_BackLightColor.rgb) * (edge * edge * (dot(normal, behind) * 0.5 + 0.5));
    return back * max(1.0 + _GlobalCharacterBrightness, 0.0) + RimFlash(edge);
}
