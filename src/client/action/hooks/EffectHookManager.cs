using static SkillEditor.ActionEnum;

namespace VQ.Skill;

/// <summary>Finds the attachment points of a character model by name or number.</summary>
public class EffectHookManager : ScriptComponent
{
    /// <summary>One attachment point, with the name and the number of its <see cref="BoneHookE"/> value.</summary>
    public struct HookInfoS
    {
        public string key;
        public int iKey;
        public EffectHookListener? el;
    }

    // The template sets these bones for the scripts. The client does not use them.
    public SceneNode? Bip01_Pelvis;
    public SceneNode? HairPoint;
    public SceneNode? Bip01_Head;
    public SceneNode? Bip01_Neck;
    public SceneNode? Bip01_Spine1;
    public SceneNode? Bip01_Spine2;
    public SceneNode? Bip01_L_Thigh;
    public SceneNode? Bip01_R_Thigh;
    public SceneNode? Bip01_L_Calf;
    public SceneNode? Bip01_R_Calf;
    public SceneNode? Bip01_L_Foot;
    public SceneNode? Bip01_R_Foot;
    public SceneNode? Bip01_L_UpperArm;
    public SceneNode? Bip01_R_UpperArm;
    public SceneNode? Bip01_L_Forearm;
    public SceneNode? Bip01_R_Forearm;
    public SceneNode? Bip01_L_Hand;
    public SceneNode? Bip01_R_Hand;

    /// <summary>Read and emptied when the component is created. The first entry of a name or number wins.</summary>
    public List<HookInfoS>? hookList = [];

    private readonly Dictionary<string, EffectHookListener?> hookMap = [];
    private readonly Dictionary<int, EffectHookListener?> hookMapLua = [];

    /// <summary>Returns null if the model has no such hook. Scripts only reach this overload.</summary>
    public SceneNode? GetHook(int key) => NodeOf(hookMapLua.GetValueOrDefault(key));

    internal SceneNode? GetHook(string key) => NodeOf(hookMap.GetValueOrDefault(key));

    internal SceneNode? GetHook(BoneHookE key) => GetHook(key.ToString());

    /// <summary>Returns null if there is no model, or it has no manager or no such hook.</summary>
    internal static SceneNode? FindHook(SceneNode? model, int key) =>
        model != null && model.Owner.TryGetComponent(out EffectHookManager? hooks) ? hooks.GetHook(key) : null;

    internal static SceneNode FindHookOr(SceneNode model, int key, SceneNode fallback)
    {
        SceneNode? hook = FindHook(model, key);
        return hook != null ? hook : fallback;
    }

    public void ClearHookList() => hookList?.Clear();

    /// <summary>For authoring tools: lists a hook under its object's name.</summary>
    public void AddEffectHookListener(EffectHookListener effectHookListener)
    {
        if (hookList is null)
            DebugLog.Error($"{Name}  重复挂载点  =>  {effectHookListener.Name}");
        else
            hookList.Add(
                new()
                {
                    key = effectHookListener.Name,
                    iKey = (int)effectHookListener.boneHook,
                    el = effectHookListener,
                }
            );
    }

    public void OnDestory()
    {
        hookMap.Clear();
        hookMapLua.Clear();
    }

    protected override void WhenCreated()
    {
        foreach (HookInfoS hook in hookList ?? [])
            if (hookMap.TryAdd(hook.key ?? "", hook.el))
                hookMapLua.TryAdd(hook.iKey, hook.el);
        ClearHookList();
    }

    private static SceneNode? NodeOf(EffectHookListener? hook) => hook != null ? hook.Node : null;
}
