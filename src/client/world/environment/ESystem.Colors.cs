// The global colours that shaders read: the tints of scene, characters and effects, and the lights as each sees them.
// All are written in linear space.
public partial class ESystem
{
    public const string GLOBAL_SCENE_COLOR = "_GlobalSceneColor";
    public const string GLOBAL_EFFECT_COLOR = "_GlobalEffectColor";
    public const string GLOBAL_CHARACTOR_COLOR = "_GlobalCharactorColor";
    public const string GLOBAL_CHARACTER_COLOR = "_GlobalCharacterColor";
    public const string GLOBAL_SKIN_COLOR = "_GlobalSkinColor";
    public const string Param_GlobalSceneMainLightColor = "_GlobalSceneMainLightColor";
    public const string Param_GlobalCharacterMainLightColor = "_GlobalCharacterMainLightColor";
    public const string Param_GlobalSkinMainLightColor = "_GlobalSkinMainLightColor";
    public const string Param_GlobalCharacterFillLightDir = "_GlobalCharacterFillLightDir";
    public const string Param_GlobalCharacterFillLightColor = "_GlobalCharacterFillLightColor";
    public const string Param_GlobalSceneGISpecAdjust = "_GlobalSceneGISpecAdjust";
    public const string Param_GlobalCharacterGISpecAdjust = "_GlobalCharacterGISpecAdjust";

    public const float FillLightIntensityCoef = 4f;
    public const float SceneGISpecBase = 0.25f;
    public const float SceneGISpecRange = 0.75f;
    public const float CharacterGISpecBase = 0.5f;
    public const float CharacterGISpecRange = 0.75f;
    public const float GISpecShadowCoef = 0.5f;
    public const float GISpecShadowCoef_1 = 0.5f;

    private const string SceneBrightness = "_GlobalBrightness";
    private const string CharacterBrightness = "_GlobalCharacterBrightness";

    /// <summary>
    /// 1 while the main light colours describe a real light. At 0, shaders use the scene's sun instead.
    /// </summary>
    private const string HasMainLight = "_GlobalHasMainLight";

    private static readonly Vector3 Backward = new(0, 0, -1);

    private float _globalSceneBrightness = NotApplied;
    private float _globalRoleBrightness = NotApplied;
    private Color _globalSceneColor = Color.White;
    private Color _globalRoleColor = Color.White;
    private Color _globalSceneColorFinal = Color.White;
    private Color _globalRoleColorFinal = Color.White;

    private readonly record struct Tint(float Brightness, Color Color)
    {
        public Tint Darkened(float dark, Color color, float share) =>
            new(Brightness - dark * share, Color * Color.LerpUnclamped(Color.White, color.Linear, share));
    }

    public static void ResetGlobalColors()
    {
        WriteTints(Color.White, Color.White);
        WriteMainLight(Color.White, Color.White, Color.White, fillRatio: 1f);
        Shader.SetGlobalVector(GLOBAL_EFFECT_COLOR, Vector4.One);
        Shader.SetGlobalVector(Param_GlobalCharacterFillLightDir, Backward);
        Shader.SetGlobalVector(Param_GlobalCharacterFillLightColor, Vector4.Zero);
        Shader.SetGlobalFloat(HasMainLight, 0f);
    }

    /// <summary>Returns the base tint, blended with the current area's and darkened by the weather.</summary>
    private (Tint Scene, Tint Role) CurrentTints()
    {
        Tint clear = new(GlobalBrightness, GlobalColor.Linear);
        var (area, share) = CurrentArea;
        if (area != null)
            clear = new(
                Maths.Lerp(clear.Brightness, area.LocalBrightness, share),
                Color.Lerp(clear.Color, area.LocalColor.Linear, share)
            );
        WeatherLook look = LookOf(EWType);
        float darkening = MathF.Max(0f, (1f - D2NPercentage) * _skyChangePercentage);
        return (
            clear.Darkened(look.MinDark, look.MinColor, darkening),
            clear.Darkened(look.RoleReduceBrightness, look.RoleMinColor, darkening)
        );
    }

    private void ApplyTints()
    {
        var (scene, role) = CurrentTints();
        Apply(scene, ref _globalSceneBrightness, ref _globalSceneColor, SceneBrightness);
        Apply(role, ref _globalRoleBrightness, ref _globalRoleColor, CharacterBrightness);

        void Apply(Tint tint, ref float brightness, ref Color color, string name)
        {
            float withLightning = tint.Brightness + _localBrightness;
            if (withLightning == brightness && tint.Color == color)
                return;
            (brightness, color) = (withLightning, tint.Color);
            Shader.SetGlobalFloat(name, brightness);
        }
    }

    private void ResetTints()
    {
        _globalSceneBrightness = _globalRoleBrightness = 0f;
        _globalSceneColor = _globalRoleColor = Color.White;
        Shader.SetGlobalFloat(SceneBrightness, 0f);
        Shader.SetGlobalFloat(CharacterBrightness, 0f);
    }

    private void ApplyGlobalColors()
    {
        _globalSceneColorFinal = FinalTint(_globalSceneBrightness, _globalSceneColor, D2NPercentageOffset, D2NColor);
        _globalRoleColorFinal = FinalTint(
            _globalRoleBrightness,
            _globalRoleColor,
            D2NRolePercentageOffset,
            D2NRoleColor
        );
        WriteTints(_globalSceneColorFinal, _globalRoleColorFinal);
        float grey = _globalSceneColorFinal.Grayscale;
        Shader.SetGlobalVector(GLOBAL_EFFECT_COLOR, new(grey, grey, grey, 1f));

        Color main = ShadowLight == null ? Color.White : ShadowLight.Color.Linear * ShadowLight.Intensity;
        Color fill = FillLight == null ? Color.Clear : FillLight.Color.Linear * FillLight.Intensity;
        float brighter = MathF.Max(fill.Grayscale, (main * _globalRoleColorFinal).Grayscale);
        float fillRatio = brighter > 0f ? FillLightIntensityCoef * fill.Grayscale / brighter : 0f;
        WriteMainLight(main, _globalSceneColorFinal, _globalRoleColorFinal, fillRatio);
        Shader.SetGlobalVector(
            Param_GlobalCharacterFillLightDir,
            FillLight == null ? Backward : -FillLight.Node.Forward
        );
        Shader.SetGlobalVector(Param_GlobalCharacterFillLightColor, fill * FillLightIntensityCoef);
        Shader.SetGlobalFloat(HasMainLight, ShadowLight == null ? 0f : 1f);
    }

    private Color FinalTint(float brightness, Color color, float nightFactor, Color nightColor)
    {
        if (m_Interrupted)
            return Color.White;
        float factor = (brightness < -1f ? 1f : brightness + 1f) * Maths.Lerp(1f, nightFactor, D2NPercentage);
        if (m_PLSimulator != null && m_PLSimulator.IsActiveAndEnabled)
            factor *= m_PLSimulator.GlobalColorAdjust;
        return (color * Color.Lerp(Color.White, nightColor.Linear, D2NPercentage) * factor).WithAlpha(1f);
    }

    private static void WriteTints(Color scene, Color role)
    {
        Shader.SetGlobalVector(GLOBAL_SCENE_COLOR, scene);
        Shader.SetGlobalVector(GLOBAL_CHARACTOR_COLOR, role);
        Shader.SetGlobalVector(GLOBAL_CHARACTER_COLOR, role);
        Shader.SetGlobalVector(GLOBAL_SKIN_COLOR, role);
    }

    private static void WriteMainLight(Color main, Color sceneTint, Color roleTint, float fillRatio)
    {
        Shader.SetGlobalVector(Param_GlobalSceneMainLightColor, (main * sceneTint).WithAlpha(1f));
        Shader.SetGlobalVector(Param_GlobalCharacterMainLightColor, (main * roleTint).WithAlpha(fillRatio));
        Shader.SetGlobalVector(Param_GlobalSkinMainLightColor, (main * roleTint).WithAlpha(fillRatio));
        float scene = main.Grayscale * SceneGISpecRange * GISpecShadowCoef;
        float role = main.Grayscale * CharacterGISpecRange * GISpecShadowCoef_1;
        Shader.SetGlobalVector(Param_GlobalSceneGISpecAdjust, new(scene, scene + SceneGISpecBase, 0, 0));
        Shader.SetGlobalVector(Param_GlobalCharacterGISpecAdjust, new(role, role + CharacterGISpecBase, 0, 0));
    }
}
