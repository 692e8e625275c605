using VQ.Skill;

namespace Ribbon;

/// <summary>
/// Swings the chains of a character after its animation. Stiffness and drag come from two curves that are stretched
/// over each chain from root to tip; without a stiffness curve nothing moves.
/// </summary>
public partial class SpringManagerExtend : ScriptComponent
{
    /// <summary>Lets states with an <see cref="AnimatorSpringBoneExtend"/> freeze the chains.</summary>
    public bool isControlByAnimator;

    /// <summary>How far the bones follow their tips, from 0 to 1, outside the states of the record below.</summary>
    public float _DynamicRatio = 1f;
    public DynamicRatioData _DynamicRatioData = DynamicRatioData.Default;

    /// <summary>
    /// It is replaced at the start by the animator beside the nearest <see cref="EffectHookManager"/>.
    /// </summary>
    public Animator? m_Animator;
    public float _StiffnessForce = 2f;
    public AnimationCurve? _StiffnessCurve;
    public float _DragForce = 2f;

    /// <summary>Without it, the bones keep their own drag.</summary>
    public AnimationCurve? _DragCurve;
    public List<RibbonBoneData> _ListRibbonBoneData = [];
    public List<RibbonBoneColliderData> _ListCollider = [];

    /// <summary>If it is left empty, it is built from <see cref="_ListCollider"/>.</summary>
    public List<SpringColliderExtend?> _ListAllCollider = [];

    private int animatorFalseCount;
    private bool m_ApplyNewDynamicRatio;

    /// <summary>The tips are still where the character was when it was last shown.</summary>
    private bool areTipsStale;

    private bool HasSprings => _ListRibbonBoneData.Count > 0 && _StiffnessCurve is { Length: > 0 };

    private IEnumerable<SpringBoneExtend> AllBones => _ListRibbonBoneData.SelectMany(chain => chain.Bones);

    public void InitManager(Animator? stateMachine) => m_Animator = stateMachine;

    /// <summary>Gives each bone its forces and the colliders.</summary>
    public void InitAllBone()
    {
        if (!HasSprings)
            return;
        SpringColliderExtend?[] colliders = [.. _ListAllCollider];
        foreach (RibbonBoneData chain in _ListRibbonBoneData)
        {
            List<SpringBoneExtend?> bones = chain._ListSpringBones;
            for (int i = 0; i < bones.Count; i++)
                if (bones[i] is var bone && bone != null)
                    InitBone(bone, (float)i / Math.Max(bones.Count - 1, 1), colliders);
        }
    }

    /// <summary>Also restarts every tip at its bone's child.</summary>
    public void Init()
    {
        InitAllBone();
        RestartTips();
    }

    /// <summary>Turns every bone back to its rest pose.</summary>
    public void Clear()
    {
        foreach (SpringBoneExtend bone in AllBones)
            bone.Clear();
    }

    public void UpdateAllBone()
    {
        if (!HasSprings)
            return;
        CheckAnimationState();
        foreach (RibbonBoneData chain in _ListRibbonBoneData)
            chain.Step();
    }

    public void CheckAnimationState()
    {
        m_ApplyNewDynamicRatio = false;
        if (_DynamicRatioData.Empty() || m_Animator == null)
            return;
        AnimatorStateInfo state = m_Animator.GetCurrentAnimatorStateInfo(0);
        foreach (string name in _DynamicRatioData.m_AnimationStateArray!)
            m_ApplyNewDynamicRatio |= state.IsName(name);
    }

    public float GetDynamicRatio() => m_ApplyNewDynamicRatio ? _DynamicRatioData.m_DynamicRatio : _DynamicRatio;

    /// <summary>Freezes the chains where they are. Freezes nest.</summary>
    public void AnimatorSetFalse()
    {
        animatorFalseCount++;
        Enabled = false;
    }

    /// <summary>Ends one freeze. After the last, the chains start again from their present pose.</summary>
    public void AnimatorSetTrue()
    {
        // A part that was put on during a freezing state sees only that state's end.
        if (animatorFalseCount == 0 || --animatorFalseCount > 0)
            return;
        Init();
        Enabled = true;
    }

    protected override void WhenCreated() => CompleteSetup();

    protected override void WhenStarted()
    {
        InitAllBone();
        if (GetComponentInParent<EffectHookManager>() is var hooks && hooks != null)
            m_Animator = hooks.GetComponent<Animator>();
    }

    protected override void WhenEnabled() => areTipsStale = true;

    protected override void EachLateFrame()
    {
        if (areTipsStale)
            RestartTips();
        UpdateAllBone();
    }

    private void RestartTips()
    {
        areTipsStale = false;
        foreach (SpringBoneExtend bone in AllBones)
            bone.Init();
    }

    /// <param name="along">The bone's place in its chain, from 0 to 1.</param>
    private void InitBone(SpringBoneExtend bone, float along, SpringColliderExtend?[] colliders)
    {
        bone._SpringManagerExtend = this;
        bone.colliders = colliders;
        if (bone.isUseEachBoneForceSettings)
            return;
        bone.stiffnessForce = Factor(_StiffnessCurve!) * _StiffnessForce;
        if (_DragCurve is { Length: > 0 })
            bone.dragForce = Factor(_DragCurve) * _DragForce;

        float Factor(AnimationCurve curve) => curve.Evaluate(Maths.Lerp(curve[0].Time, curve[^1].Time, along));
    }
}
