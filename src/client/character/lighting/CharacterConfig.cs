/*
 * Stores character lighting by scene name and lets it be edited for the active scene with the
 * result applied at once. A scene's index in _sceneName is its row in the six float lists, so rows
 * must be added and removed in all of them together. The getters read through Lookup, and
 * CharacterLightManager calls them when a scene loads. Most handlers write through Store, which
 * first adds a missing row, and then pass the value to RenderSettings or a global shader property.
 */
using Stage.Scenes;

/// <summary>
/// How characters are lit in each scene. The table is a set of parallel lists; a scene that is not in it gets the
/// defaults.
/// </summary>
public class CharacterConfig : DataAsset
{
    /// <summary>
    /// The defaults serve both as the fallback of Lookup and as the content of new rows, so adding
    /// a scene does not change what the getters return for it.
    /// </summary>
    public const float DefaultFactor = 1f;
    public const float DefaultAmbientIntensity = 1f;
    public const float DefaultReflectionIntensity = 0.6f;
    public const float DefaultSceneGIFactor = 1f;
    public const float DefaultBackLightIntensity = 1f;

    public List<string> _sceneName = [];
    public List<float> _lightFactor = [];
    public List<float> _skinLightFactor = [];
    public List<float> _backLightIntensity = [];
    public List<float> _reflectionIntensity = [];
    public List<float> _ambientIntensity = [];
    public List<float> _SceneGIFactor = [];

    // These are the same for all scenes.
    public Color BackLightColor = Color.Black;
    public float BackLightDirHori;
    public float BackLightDirVert;
    public Shader? CreateFaceTexShader;
    public SceneMaterial? m_CreateFaceTexMtr;
    public SceneMaterial? Skybox;

    // The values being edited. Each one's handler stores it for the active scene.
    public float LightFactor = 1f;
    public float SkinLightFactor = 1f;
    public float BackLightIntensity = 1f;
    public float SceneGIFactor = 1f;
    public float AmbientIntensity;
    public float ReflectionIntensity;

    // The switches of SetDebugValue.
    public bool DiffuseColor;
    public bool SpecularColor;
    public bool DiffuseGI;
    public bool SpecularGI;

    public float GetCurSceneValue(string sceneName) => Lookup(_lightFactor, sceneName, DefaultFactor);

    public float GetCurSceneGIValue(string sceneName) => Lookup(_SceneGIFactor, sceneName, DefaultSceneGIFactor);

    public float GetSkinLightFactorValue(string sceneName) => Lookup(_skinLightFactor, sceneName, DefaultFactor);

    public float GetAmbientIntensityValue(string sceneName) =>
        Lookup(_ambientIntensity, sceneName, DefaultAmbientIntensity);

    public float GetReflectionIntensityValue(string sceneName) =>
        Lookup(_reflectionIntensity, sceneName, DefaultReflectionIntensity);

    public float GetBackLightIntensityValue(string sceneName) =>
        Lookup(_backLightIntensity, sceneName, DefaultBackLightIntensity);

    /// <summary>
    /// The scene name plays no part, because the offset is shared by all scenes.
    /// </summary>
    public Vector4 GetBackLightOffsetValue(string sceneName) => new(BackLightDirHori, BackLightDirVert, 0f, 0f);

    public SceneMaterial? GetCreateFaceTexMaterial()
    {
        // An assigned material wins. Otherwise one is made from the shader on the first call and
        // kept; with neither, the result is null.
        if (m_CreateFaceTexMtr == null && CreateFaceTexShader != null)
            m_CreateFaceTexMtr = new(CreateFaceTexShader);
        return m_CreateFaceTexMtr;
    }

    /// <summary>Adds a scene to the table, unless it is there, and applies the defaults.</summary>
    public void CreateDefaultValue(string name)
    {
        // Store calls this on every edit, so a known scene must leave here, or each edit would
        // reset the other values on screen.
        if (_sceneName.Contains(name))
            return;
        _sceneName.Add(name);
        // Fills up to the number of names instead of adding one value, so a list that was too
        // short is aligned again: with 5 names, a list of 3 gets two defaults.
        foreach (var (column, value) in Columns)
            while (column.Count < _sceneName.Count)
                column.Add(value);
        RenderSettings.AmbientIntensity = DefaultAmbientIntensity;
        RenderSettings.ReflectionIntensity = DefaultReflectionIntensity;
        ResetGlobals();
    }

    /// <summary>
    /// Store runs before the global is set, as its result is the argument. If it has to add the
    /// scene, the reset to defaults comes first and the edited value still wins. The handlers below
    /// that call Store rely on the same order.
    /// </summary>
    public void HandleLightFactorChanged() =>
        Shader.SetGlobalFloat(CharacterLightManager.LightFactorId, Store(_lightFactor, LightFactor));

    public void HandleSkinLightFactorChanged() =>
        Shader.SetGlobalFloat(CharacterLightManager.SkinLightFactorId, Store(_skinLightFactor, SkinLightFactor));

    public void HandleSceneGIFactorChanged() =>
        Shader.SetGlobalFloat(CharacterLightManager.SceneGIFactorId, Store(_SceneGIFactor, SceneGIFactor));

    public void HandleAmbientIntensityChanged() =>
        RenderSettings.AmbientIntensity = Store(_ambientIntensity, AmbientIntensity);

    public void HandleReflectionIntensityChanged() =>
        RenderSettings.ReflectionIntensity = Store(_reflectionIntensity, ReflectionIntensity);

    /// <summary>
    /// Only the intensity is kept per scene; the colour is common to them. A colour of (0.5, 0.2,
    /// 0) at intensity 2 is sent as (1, 0.4, 0).
    /// </summary>
    public void HandleBackLightColorChanged() =>
        Shader.SetGlobalColor(
            CharacterLightManager.BackLightColorId,
            BackLightColor * Store(_backLightIntensity, BackLightIntensity)
        );

    public void HandleBackLightDirChanged() =>
        Shader.SetGlobalVector(CharacterLightManager.BackLightDirOffsetId, GetBackLightOffsetValue(ActiveScene));

    /// <summary>
    /// Removes the active scene from the table. The ambient and reflection intensities stay as they are.
    /// </summary>
    public void DeleteFactor()
    {
        // The row must be found before the name is removed, since the name is the only key to it.
        int row = _sceneName.IndexOf(ActiveScene);
        if (row < 0)
            return;
        _sceneName.RemoveAt(row);
        // Later rows move up by one in each list, which keeps them in step with the names. A list
        // too short to have this row is left alone, as RemoveAt would throw.
        foreach (var (column, _) in Columns)
            if (row < column.Count)
                column.RemoveAt(row);
        ResetGlobals();
    }

    public void SetDebugValue() =>
        Shader.SetGlobalVector(
            CharacterLightManager.DebugId,
            new(DiffuseColor ? 1 : 0, SpecularColor ? 1 : 0, DiffuseGI ? 1 : 0, SpecularGI ? 1 : 0)
        );

    private static string ActiveScene => SceneManager.ActiveScene.Name;

    /// <summary>
    /// The array is new on each call but holds the lists themselves, so changes reach the fields. A
    /// new per-scene list must be added here, or its rows will not follow the names.
    /// </summary>
    private (List<float> Column, float Default)[] Columns =>
        [
            (_lightFactor, DefaultFactor),
            (_skinLightFactor, DefaultFactor),
            (_backLightIntensity, DefaultBackLightIntensity),
            (_reflectionIntensity, DefaultReflectionIntensity),
            (_ambientIntensity, DefaultAmbientIntensity),
            (_SceneGIFactor, DefaultSceneGIFactor),
        ];

    private float Lookup(List<float> column, string sceneName, float fallback)
    {
        // An unknown scene gives -1, and a list may be shorter than the names: row 4 in a list of
        // 3 values also returns the fallback.
        int row = _sceneName.IndexOf(sceneName);
        return row >= 0 && row < column.Count ? column[row] : fallback;
    }

    /// <summary>Stores a value for the active scene, and returns it.</summary>
    private float Store(List<float> column, float value)
    {
        // Makes sure that the scene has a name in the table, so the index below is not -1.
        CreateDefaultValue(ActiveScene);
        int row = _sceneName.IndexOf(ActiveScene);
        if (row < column.Count)
            column[row] = value;
        return value;
    }

    /// <summary>
    /// Turns the back light black whatever BackLightColor is, until a handler or the next scene
    /// load sets it again. Ambient and reflection are not touched, so CreateDefaultValue sets them
    /// itself.
    /// </summary>
    private static void ResetGlobals()
    {
        Shader.SetGlobalFloat(CharacterLightManager.LightFactorId, DefaultFactor);
        Shader.SetGlobalFloat(CharacterLightManager.SkinLightFactorId, DefaultFactor);
        Shader.SetGlobalFloat(CharacterLightManager.SceneGIFactorId, DefaultSceneGIFactor);
        Shader.SetGlobalColor(CharacterLightManager.BackLightColorId, Color.Black);
        Shader.SetGlobalVector(CharacterLightManager.BackLightDirOffsetId, Vector4.Zero);
    }
}
