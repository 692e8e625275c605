// Lighting that only characters have. It is computed per vertex, so that it costs the scene's pixels nothing.
// It needs "character-effects.glsl" before it.
uniform vec4 _GlobalCharacterColor, _GlobalSkinColor, _GlobalCharacterFillLightDir, _GlobalCharacterFillLightColor;
uniform float _LightFactorForCharacter, _SkinDirectionLightFactor, _Skin;
uniform vec4 _BackLightColor, _BackLightDirOffset; // x and y move it right and up from straight behind
uniform vec4 _GlobalCharacterMainLightColor, _GlobalSkinMainLightColor, _GlobalCharacterGISpecAdjust;
uniform float _GlobalRoleT2CD2N, _GlobalCharacterBrightness;

// Passes the tint and main light of characters or of skin. Without an environment, the scene's sun stands in for the
// main light, and reflections have their full strength.
void PassCharacterEnvironment()
{
    float factor = mix(_LightFactorForCharacter, _SkinDirectionLightFactor, _Skin);
    vec4 tint = mix(_GlobalCharacterColor, _GlobalSkinColor, _Skin), light = mix(_GlobalCharacterMainLightColor, _GlobalSkinMainLightColor, _Skin);
    sunlight = mix(_MainLightColor.rgb * tint.rgb, light.rgb, _GlobalHasMainLight) * mix(vec3(1.0), _Twilight.rgb * 2.6, _Twilight.a) * factor;
    daylight = tint.rgb * mix(vec3(1.0), _Twilight.rgb * 0.9 + vec3(0.6, 0.65, 0.8), _Twilight.a) * factor;
    reflections = mix(vec2(0.0, 1.0), _GlobalCharacterGISpecAdjust.xy, _GlobalHasMainLight);
    softening = vec2(_GlobalRoleT2CD2N * _GlobalRoleT2CD2N * 0.7, light.w * _GlobalHasMainLight * 0.125);
}

vec3 FillLight(vec3 normal) { return _GlobalCharacterFillLightColor.rgb * max(dot(normal, _GlobalCharacterFillLightDir.xyz), 0.0); }

// The rim light: the scene's back light plus hit flashes.
vec3 CharacterRim(vec3 world, vec3 normal)
{
    vec3 view = TowardsCamera(world), behind = normalize(_BackLightDirOffset.xyz * mat3(_WorldToView) - view);
    float edge = clamp(1.0 - dot(normal, view), 1e-4, 1.0);
    vec3 back = ToLinear(_BackLightColor.rgb) * (edge * edge * (dot(normal, behind) * 0.5 + 0.5));
    return back * max(1.0 + _GlobalCharacterBrightness, 0.0) + RimFlash(edge);
}
