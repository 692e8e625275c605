using VQ.Manager;
using static SkillEditor.ActionEnum;

// The state that all players share: the effect limit, the template cache and the combo keys.
public partial class ActionProcess
{
    /// <summary>Makes every player behave as a preview.</summary>
    [PerHost]
    public static bool PREVIEWMODE;

    [PerHost]
    private static readonly Dictionary<string, SceneObject?> S_ResMap = [];

    /// <summary>The combo key of each skill.</summary>
    [PerHost]
    private static readonly Dictionary<int, int> S_BindKeyMap = [];

    /// <summary>For each registered combo key, whether an input is waiting.</summary>
    [PerHost]
    private static readonly Dictionary<int, bool> S_ComboTriggerMap = [];

    public static string effectTexturePath => "Assets/SubAssets/Raw/Effect/Texture";
    public static string materialTexturePath => "Assets/SubAssets/Raw/Effect/Material";

    /// <summary>The most effects shown for characters that are neither the main player nor its enemies.</summary>
    [PerHost]
    public static int MaxEffectCount { get; set; } = 10;

    /// <summary>The live effects that count against <see cref="MaxEffectCount"/>.</summary>
    [PerHost]
    public static int EffectCount { get; set; }

    /// <summary>Loads a template once. A missing one is cached too, until <see cref="ClearRes"/>.</summary>
    public static SceneObject? GetRes(string name)
    {
        if (!S_ResMap.TryGetValue(name, out SceneObject? template))
            S_ResMap[name] = template = VQ_ResourceManager.LoadAsset<SceneObject>(name);
        return template;
    }

    /// <summary>Empties the template cache without unloading anything.</summary>
    public static void ClearRes() => S_ResMap.Clear();

    /// <summary>Binds a skill to a combo key. A skill that is bound already keeps its key.</summary>
    public static void BindKey(int skiId, int hashCode) => S_BindKeyMap.TryAdd(skiId, hashCode);

    public static void ResetBindKey()
    {
        S_BindKeyMap.Clear();
        ResetComboTriggerEvent();
    }

    /// <summary>The first press of a key only registers it. Later presses are combo inputs.</summary>
    public static void SetComboTriggerEvent(int hashCode, ComboTriggerEventE e = ComboTriggerEventE.Normal) =>
        S_ComboTriggerMap[hashCode] = IsContainComobo(hashCode);

    public static bool IsContainComobo(int hashCode) => S_ComboTriggerMap.ContainsKey(hashCode);

    /// <summary>True if the key is registered and no input of it is waiting.</summary>
    public static bool IsAllorCombo(int hashCode) => S_ComboTriggerMap.TryGetValue(hashCode, out bool input) && !input;

    /// <summary>Consumes the waiting input of the skill's key. Returns false if there is none.</summary>
    public static bool GetComoTriggerEvent(int skiId)
    {
        if (!S_BindKeyMap.TryGetValue(skiId, out int key) || !S_ComboTriggerMap.GetValueOrDefault(key))
            return false;
        S_ComboTriggerMap[key] = false;
        return true;
    }

    /// <summary>Forgets all registered keys. This happens whenever any action of any character ends.</summary>
    public static void ResetComboTriggerEvent() => S_ComboTriggerMap.Clear();
}
