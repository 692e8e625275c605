/*
 * Checks two ways in which scene objects reach each other: attachment points that scripts and
 * followers look up on a copied template, and hits reported between overlapping colliders. The
 * constructor supplies the Hero template as JSON, so the first test starts the game before it
 * loads and copies it. The second test builds its objects in code and reads the hits from a
 * callback.
 */
using Stage;
using VQ.Skill;

namespace Client.Tests;

public sealed class HookTests()
    : GameTest(
        (
            "Hero.template.json",
            """
            { "name": "Hero",
              "EffectHookManager": { "Bip01_Head": "#Head", "hookList": [
                ["H_Hit", 5, "#Chest"], ["H_Hit", 6, "#Head"], ["H_Other", 5, "#Head"], ["H_Head", 4, "#Head"] ] },
              "children": [
                { "name": "Halo", "HookFollow": { "targetHook": "#Head" } },
                { "name": "Chest", "EffectHookListener": { "boneHook": "H_Hit" } },
                { "name": "Head", "SceneNode": { "LocalPosition": [0, 2, 0] }, "EffectHookListener": { "boneHook": "H_Head" } } ] }
            """
        )
    )
{
    [Fact]
    public void Scripts_find_the_hooks_of_a_copied_template_and_the_first_entry_wins()
    {
        StartGame();
        SceneObject hero = StageObject.Instantiate(PackagedResources.Load<SceneObject>("Hero")!);
        Lua["hooks"] = hero.GetComponent<EffectHookManager>();
        // Number 5 is listed twice and gives Chest, the earlier entry; number 6 gives nil because
        // its entry repeats the name H_Hit. A name in place of a number must raise a Lua error.
        Lua.DoString(
            """
            print("> " .. hooks:GetHook(5).Name .. " " .. tostring(hooks:GetHook(6)) .. " " .. #hooks.hookList)
            assert(hooks:GetHook(4) == hooks.Bip01_Head and hooks.Bip01_Head.Parent == hooks.Node)
            assert(not pcall(hooks.GetHook, hooks, "H_Hit"))
            """
        );
        Assert.Equal("Chest nil 0", Heard[^1]);
        // Halo takes Head's height of 2 only when a frame runs.
        Frames(1);
        Assert.Equal(2f, hero.Node.Find("Halo")!.Position.Y);
    }

    [Theory]
    [InlineData(true, true, 1)]
    [InlineData(true, false, 0)]
    [InlineData(false, true, 0)]
    public void Only_an_attack_collider_with_a_rigid_body_reports_a_hit(bool attacks, bool hasBody, int hits)
    {
        SceneObject target = new("target", typeof(SphereCollider), typeof(ColliderListener), typeof(RigidBody));
        target.GetComponent<SphereCollider>()!.IsTrigger = true;
        SceneObject sword = new("sword", typeof(SphereCollider));
        if (hasBody)
            sword.AddComponent<RigidBody>();
        List<string> reports = [];
        ColliderListener listener = sword.AddComponent<ColliderListener>();
        listener.ColliderAttack = attacks;
        // Only the sword has a callback here, so one overlap lasting three frames must add exactly
        // one entry.
        listener.actionAttackHit = (attacker, hit) => reports.Add($"{attacker.Name} {hit.Name}");
        Frames(3);
        Assert.Equal(Enumerable.Repeat("sword target", hits), reports);
    }
}
