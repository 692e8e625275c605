using OrxPostProcess;
using Stage;
using Stage.Graphics;

namespace Client.Tests;

/// <summary>
/// A stage for commands: a camera, an environment, a fighter at the origin, and its target "foe" at (0, 0, 6). A
/// fighter's hand is at (0.5, 1, 0) and scaled by 2, its hit point at (0, 1, 0). Ground of height 1 lies around (20,
/// 0).
/// </summary>
public abstract class CommandTest(params (string Path, string Text)[] actions)
    : ActionTest(null, [.. Props, .. actions])
{
    private static readonly (string, string)[] Props =
    [
        ("Glow.asset.json", """{ "class": "SceneMaterial", "Shader": "Particles/Additive" }"""),
        ("Spark.template.json", """{ "SceneNode": { "LocalScale": [-1, 1, 1] }, "ParticleSystem": {} }"""),
        (
            "Fighter.template.json",
            """
            { "ActionProcess": {}, "CharacterEffectController": {}, "MotionShadowController": {},
              "EffectHookManager": { "hookList": [["H_Hand_R", 3, "#Hand"], ["H_Hit", 5, "#Chest"]] },
              "children": [
                { "name": "Body", "SkinnedRenderer": { "SharedMesh": "shadows/BlobShadowPlane", "SharedMaterials": ["Glow"] } },
                { "name": "Hand", "SceneNode": { "LocalPosition": [0.5, 1, 0], "LocalScale": [2, 2, 2] }, "EffectHookListener": {} },
                { "name": "Chest", "SceneNode": { "LocalPosition": [0, 1, 0] }, "EffectHookListener": {} } ] }
            """
        ),
        (
            "Arena.template.json",
            """
            { "ESystem": { "ShadowLight": "#Sun", "m_PLSimulator": "#" }, "ESystemDriver": { "m_ESystem": "#" },
              "PLightSimulator": {}, "GrassInteraction": {},
              "children": [
                { "name": "Sun", "Light": { "Type": "Directional" } },
                { "name": "Eye", "SceneNode": { "LocalRotation": [0, 350, 0] }, "Camera": {}, "CameraShake": {},
                  "Volume": { "SharedProfile": "effects/CameraEffects" }, "children": [{ "name": "H_Cam" }] },
                { "name": "Plateau", "layer": "Ground", "BoxCollider": { "Center": [20, 0, 0], "Size": [10, 2, 10] } },
                { "template": "Fighter", "name": "Foe", "SceneNode": { "LocalPosition": [0, 0, 6], "LocalRotation": [0, 180, 0] } } ] }
            """
        ),
    ];

    private SceneObject? arena;

    protected SceneNode Foe => arena!.Node.Find("Foe")!;
    protected Light Sun => arena!.GetComponentInChildren<Light>()!;
    protected Camera Eye => arena!.GetComponentInChildren<Camera>()!;

    /// <summary>The camera's effects that are switched on and have something to show.</summary>
    protected ScreenEffect[] ScreenEffects =>
        [
            .. Eye.GetComponent<Volume>()!
                .Profile!.Components.OfType<ScreenEffect>()
                .Where(one => one.Active && one.IsActive()),
        ];

    protected static (string, string) Action(string name, string commands) =>
        Source((name, """ "TotalTime": 9 """, commands));

    /// <summary>The active objects of this name.</summary>
    protected static SceneNode[] Shown(string name) =>
        [.. StageObject.FindAll<SceneNode>().Where(node => node.Name == name)];

    protected static bool IsDrawn(Renderer renderer) => renderer.Enabled && !renderer.IsSuppressed;

    protected static void AssertAt(float x, float y, float z, Vector3 actual, float tolerance = 0.01f) =>
        Assert.True(Vector3.Distance(new(x, y, z), actual) < tolerance, $"expected ({x}, {y}, {z}), got {actual}");

    protected override void NewCharacter()
    {
        if (arena == null)
            arena = Spawn("Arena");
        TakeOver(Spawn("Fighter"));
        Player.Camera = Eye;
        Lua["foe"] = Foe;
        Lua.DoString(
            """
            function hook(of, id) return of:GetComponent(typeof(VQ.Skill.EffectHookManager)):GetHook(id) end
            function attack(name, ...) p:AddAction(name, 7, Vector3.Zero, 1, nil, true, ...) end
            local player = p
            p.OnGetHookLua = function(_, id) return hook(player, id) end
            p.OnGetFixedTargetHookLua = function(_, _, id) return id == 1 and foe or nil end
            p.OnGetFixedTargetPositionLua = p.OnGetFixedTargetHookLua
            """
        );
    }

    protected void Seconds(double seconds) => Frames((int)Math.Round(seconds / 0.02));
}
