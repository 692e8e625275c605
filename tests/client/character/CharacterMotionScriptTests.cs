using Stage;

namespace Client.Tests;

/// <summary>Scripts and action previews that drive the actors in the running game.</summary>
public sealed class CharacterMotionScriptTests()
    : GameTest([
        ("pack.json", """{ "archives": {} }"""),
        (
            "actions/Cast.action.json",
            """
            { "TotalTime": 1, "CommandList": [{ "CommandType": "Animation", "DurationTime": 1,
              "AnimationTriggerCondition": "SKILL1", "IsTargetAnimation": true, "AnimationMaskType": "HalfBody" }] }
            """
        ),
        .. Actors.Sources,
    ])
{
    private SceneObject Begin(string template)
    {
        StartGame();
        StepUntil(VQ.Manager.VQ_ResourceManager.IsLoadActionFinish);
        SceneObject hero = StageObject.Instantiate(Actors.Load(template));
        Lua["hero"] = hero;
        Frames(1);
        Log.Clear();
        return hero;
    }

    [Fact]
    public void A_script_animates_dresses_and_fells_a_character()
    {
        SceneObject hero = Begin("Layered");
        Lua["armor"] = Actors.Load("ArmorPart");
        Lua.DoString(
            """
            local moves = hero:GetComponent(PlayableLayerAnimator)
            moves:Init()
            moves:SetFloat(Stage.Animator.StringToHash("RunSpeed"), 1)
            moves:Play("Skill01", 1)

            local source = Stage.StageObject.Instantiate(armor)
            local part = source:GetComponentInChildren(CharacterPartInfo)
            part:InitPartInfo()
            CombineMesh.CombineObject(hero, { part.smr }, 0)
            CombineMesh.CombineObject(hero, { part.smr }, false)
            Stage.StageObject.Destroy(source)
            """
        );
        Frames(20);
        Assert.All(
            hero.Node.Bone("Coat").GetComponent<SkinnedRenderer>()!.Bones,
            bone => Assert.Equal(hero.Node, bone!.Root)
        );
        Lua.DoString(
            """
            local moves, ragdoll = hero:GetComponent(PlayableLayerAnimator), hero:GetComponent(CustomRagdoll)
            assert(moves:GetCurrentAnimatorStateInfo(0):IsName("Run") and math.abs(moves:GetTimeByRange() - 0.5) < 0.01)
            ragdoll.m_RagdollData = ragdoll.m_RagdollData
            ragdoll:AddForce(Vector3.New(0, 0, 1), 500)
            """
        );
        Assert.Equal(11, hero.GetComponentsInChildren<RigidBody>().Length);
        Lua.DoString("hero:GetComponent(PlayableLayerAnimator).Owner:GetComponent(CustomRagdoll).Enabled = false");
        Assert.Empty(hero.GetComponentsInChildren<RigidBody>());
        Assert.Empty(Actors.Complaints(Log));
    }

    [Theory]
    [InlineData("Plain", true, EActiveLayerIndex.MixUpAndDown)]
    [InlineData("Layered", true, EActiveLayerIndex.MixUpAndDown)]
    [InlineData("Layered", false, EActiveLayerIndex.Base)]
    public void Only_a_preview_plays_an_action_s_animation_on_its_target(
        string template,
        bool isPreview,
        EActiveLayerIndex shown
    )
    {
        SceneObject target = Begin(template);
        ActionProcess player = new SceneObject("Caster").AddComponent<ActionProcess>();
        player.IsPreview = isPreview;
        player.OnGetFixedTargetPosition = (_, _) => target.Node;
        Lua["player"] = player;
        Lua.DoString("player:AddAction('Cast', 7, Vector3.New(0, 0, 0), -1, nil)");
        Frames(3);
        Assert.Equal(shown, target.GetComponent<IPlayableLayerGetter>()!.layerIndex);
    }
}
