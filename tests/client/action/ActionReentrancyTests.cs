/*
 * Lets one hundred characters in turn play random actions while Lua functions, called by the
 * player's own notices, add, stop, break and clear actions or destroy the character. EveryCommand
 * builds the variants that bring all command types into play. Script keeps the books on what was
 * added, ended and locked, and the test steps the frames and checks after each character that
 * nothing is held. At the end it asks Script for faults and looks through the pools. Ids rise
 * through all lives, so a late end notice still counts for its own action.
 */
using System.Reflection;
using Stage;

namespace Client.Tests;

/// <summary>Scripts call the player at random from inside its own notices.</summary>
public sealed class ActionReentrancyTests() : CommandTest([.. Enumerable.Range(0, Variants).Select(EveryCommand)])
{
    /// <summary>
    /// Must match math.random(0, 8) in the script, which picks one of All0 to All8.
    /// </summary>
    private const int Variants = 9;

    /// <summary>
    /// The budget allows 12 deeds a frame, however deep the notices nest. For an action added while
    /// ClearAll runs or after the character is gone, added[id] stays nil, and check demands that no
    /// end notice came; any other must have one. A second EndSkill is caught as a notice after the
    /// end. locks[id] rises with HoldSkill true and CanMove false, falls with their opposites, and
    /// must be 0 at EndSkill unless the life allows Break. Ids below 1 are left out, as follow-up
    /// actions can run under -1.
    /// </summary>
    private const string Script = """
        added, ended, faults, locks, budget, last = {}, {}, {}, {}, 0, 0
        local names = { "All", "All", "All", "All", "Cast", "Loop", "Guard", "Gated", "Hum", "Sing", "Cut", "Empty" }
        local clearing, mayBreak = 0, false

        function add()
            last = last + 1
            added[last] = clearing == 0 and not gone or nil
            local name = names[math.random(#names)]
            local timeScale = ({ 0, 2 })[math.random(12)] or 1
            if name == "All" then name = name .. math.random(0, 8) end
            p:AddAction(name, last, Vector3.Up, 1, { 1, 2, 1 }, math.random(8) > 1, timeScale)
        end

        local function clear()
            clearing = clearing + 1
            p:ClearAll()
            clearing = clearing - 1
        end

        function destroy()
            if gone then return end
            gone = true
            Stage.StageObject.DestroyNow(p.Owner)
        end

        local deeds = {
            add, add, add, add, add, clear,
            function() p:Stop() end,
            function() if mayBreak then p:Break() end end,
            function() p:PlayAll() end,
            function() p:StopBySkillId(last - math.random(0, 3)) end,
            function() p:RemoveProcessDataBySkillId(last - math.random(0, 3)) end,
            function() p:SetProcessTrigger(Vector3.Up) end,
            function() p:TriggerReset() end,
            function() if math.random(10) == 1 then destroy() end end,
        }

        local function meddle()
            while budget > 0 and not gone and math.random(4) == 1 do
                budget = budget - 1
                deeds[math.random(#deeds)]()
            end
            return math.random(2) == 1
        end

        function frame()
            budget = 12
            if not gone and math.random(3) == 1 then add() end
            ActionProcess.BindKey(last, 1)
            ActionProcess.SetComboTriggerEvent(1)
        end

        function equip(breaks)
            gone, mayBreak = false, breaks
            p.IsMainPlayer, p.IsPreview = math.random(2) == 1, math.random(4) == 1
            local notices = "Animation AnimationBool AnimationSpeedChange PlaySkillVO GetSkillInfo GravityStart TranslateStart "
                .. "TranslateEnd TranslateLock StartSkillRotate EndSkillRotate CameraTranslate CameraTranslateOver"
            for name in notices:gmatch("%S+") do
                p["On" .. name .. "Lua"] = meddle
            end
            local answers = { GetHook = hook(p, 3), GetFixedTargetHook = foe, GetFixedTargetPosition = foe, GetTarget = foe.Owner, TranslateZ = 2 }
            for name, answer in pairs(answers) do
                local mayBeNil = name ~= "GetHook" and name ~= "TranslateZ"
                p["On" .. name .. "Lua"] = function() if meddle() or not mayBeNil then return answer end end
            end
            local withSkill = "StartSkill RunningSkill MainHoldSkill HoldSkill EndSkill CanMove CanUseSkill CanUseSkillEnd "
                .. "ComboMoment NextAction SingingBarStart SingingBarEnd HiddenWeapon ShowWeapon StartAttackSkill EndAttackSkill"
            for name in withSkill:gmatch("%S+") do
                p["On" .. name .. "Lua"] = function(_, id, on, can)
                    if ended[id] then table.insert(faults, name .. " after the end of " .. id) end
                    if name == "HoldSkill" or name == "CanMove" then
                        local lock = name == "HoldSkill" and on or name == "CanMove" and not can
                        locks[id] = (locks[id] or 0) + (lock and 1 or -1)
                    end
                    if name == "EndSkill" and id > 0 then
                        ended[id] = true
                        if not mayBreak and (locks[id] or 0) ~= 0 then table.insert(faults, "locks of " .. id) end
                    end
                    return meddle()
                end
            end
        end

        function check()
            for id = 1, last do
                if added[id] ~= ended[id] then table.insert(faults, "end notice of " .. id) end
            end
            note(table.concat(faults, "; "))
        end
        """;

    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    public void Each_action_ends_exactly_once_and_everything_is_pooled_exactly_once(int seed)
    {
        // The seed comes first, so that the script draws the same numbers again when a failure is
        // repeated.
        Begin($"math.randomseed({seed}) {Script}");
        VQ.Manager.VQ_SoundManager.GetInstance().CheckLoadBank("Hum");
        Log.Clear(); // Loading a bank is logged as an error.
        for (int life = 0; life < 100; life++)
        {
            // Break is allowed in even lives. Of every four lives the first two end by destruction
            // and the others by ClearAll, so all four pairs occur. Before that ClearAll the budget
            // is set to 0, so no notice adds anything new.
            Lua.DoString($"equip({life} % 2 == 0)");
            for (int frame = 0; frame < 40; frame++)
            {
                Lua.DoString("frame()");
                Frames(1);
            }
            // Half of the characters live on, so that what they fail to release does not vanish with them.
            Lua.DoString(life % 4 < 2 ? "destroy()" : "budget = 0 if not gone then p:ClearAll() end");
            AssertNothingIsHeld();
            NewCharacter();
        }
        Frames(600); // Effects run out by themselves, and a chase after ten seconds.
        // Runs after the extra frames, because an end notice can come a frame later than the stop.
        // Once is enough, since the tables cover all lives.
        Lua.DoString("check()");
        // The faults are noted as one joined text, so an empty record means that there were none.
        Assert.Equal("", Notices());
        Assert.DoesNotContain(Errors, error => !error.StartsWith("Action Effect hook is null")); // destroyed while asked
        // The last id is the number of actions added. Too few would mean that the checks passed
        // without having had much to check.
        Assert.InRange((double)Lua["last"]!, 1000, 100_000);
        VQ.Manager.VQ_SoundManager.GetInstance().SearchAllSound((name, _) => Assert.Fail($"{name} is still attached."));
        Assert.Empty(Shown("Spark"));
        Assert.Empty(ScreenEffects);
        Assert.Equal(Color.White, Sun.Color);

        // The pools are found by the ending of their field's name. As ActionProcess is given
        // without an instance, its pool fields have to be static, or reflection could not read
        // them.
        object[] pooled =
        [
            .. Pooled(typeof(ActionProcess), null),
            .. Pooled(typeof(ProcessPoolManager), ProcessPoolManager.GetInstance()),
        ];
        // An object released twice would lie in a pool twice and later be handed to two users at
        // once.
        Assert.Distinct(pooled);
        // A type is missing from this count if none of its objects ever came back.
        Assert.Equal(31, pooled.Select(item => item.GetType()).Distinct().Count()); // all commands, and ProcessData
    }

    /// <summary>
    /// Checked after each character, because a later use of a pooled command could hide what this one left.
    /// </summary>
    private void AssertNothingIsHeld()
    {
        // The count is static, so what one character leaves behind would still show up at the
        // next.
        Assert.Equal(0, ActionProcess.EffectCount);
        Assert.Empty(Shown("Warning"));
        Assert.All(StageObject.FindAll<CharacterEffectController>(), one => Assert.Empty(one.linkEffectDataDic));
        // A body that a command has hidden must be drawn again, even if the command was cut short.
        Assert.All(StageObject.FindAll<SkinnedRenderer>(), body => Assert.True(IsDrawn(body)));
        Assert.All(ScreenEffects, effect => Assert.IsType<OrxPostProcess.DecalFade3>(effect)); // It fades by itself.
        // Shader keywords are global, so a point light left on would reach the characters that
        // follow.
        Assert.False(Shader.IsKeywordEnabled(PLightSimulator.POINT_LIGHT_KEYWORD));
    }

    /// <summary>An action with a command of each type. The variants differ in their timing and their kinds.</summary>
    private static (string, string) EveryCommand(int variant)
    {
        // Start and length depend on type + variant. A sum of 11 gives 11 % 3 * 0.03 = 0.06 and 11
        // % 4 * 0.03 = 0.09, so that command ends at 0.15, exactly the total time; a sum of 4
        // gives a length of 0. Type 1 is the exception and runs from 0 to 0.1 in each variant. A
        // sum that ends in 7 sets Trigger, about one command in ten, and a different one in the
        // next variant.
        IEnumerable<string> commands =
            from type in Enumerable.Range(0, 31)
            let start = type == 1 ? 0 : (type + variant) % 3 * 0.03
            let duration = type == 1 ? 0.1 : (type + variant) % 4 * 0.03
            select $$"""
                { "CommandType": {{type}}, "StartTime": {{start}}, "DurationTime": {{duration}}, "Trigger": {{Flag(
                    (type + variant) % 10 == 7
                )}},
                  "AnimationBool": true, "NextActionName": "Cast", "SoundType": "SkillVO", "HiddenWeaponMode": "ACTOR",
                  "EffectName": "Spark", "EffectControlObjectId": 1, "EffectStayInLocalSpace": {{Flag(
                    variant % 2 == 0
                )}},
                  "EffectDestroyImmediately": {{Flag(variant % 3 == 0)}}, "EffectBulletDestroyDelay": 0.05,
                  "TranslateTargetType": {{variant}}, "TranslateControlId": {{(
                    variant is 2 or 5 or 6 ? 1 : 0
                )}}, "TranslateOffset": [2, 0.03, 30],
                  "TranslateMidPoints": [[1, 0, 1], [0, 1, 1], [-1, 0, 1]], "TranslateDisableGravity": true,
                  "AttackShowHitEffect": true, "AttackHitEffectName": "Spark", "AttackHitDummy": "H_Hit", "AttackFlash": true,
                  "ReboundEffect": "Spark", "ReboundIntervalTime": 0.03, "RotateFollowType": {{variant % 3}},
                  "WarningBase": {{variant % 3}}, "WarningShape": {{variant
                    % 5}}, "WarningFollow": true, "WarningParam1": 2,
                  "PostProcessType": {{variant}}, "PostProcessPower": 0.4, "PostProcessLoop": {{Flag(variant == 4)}},
                  "PostProcessTextureName": "DissolveNoise", "PostProcessTextureName2": "DissolveNoise",
                  "ModelEffectType": {{variant
                    % 2}}, "ModelEffectNum": 2, "ModelEffectLifeTime": 0.05, "LinkEffectMaterial": "Glow",
                  "PointLightType": {{variant
                    % 2}}, "PointLightColor": [1, 0, 0], "CameraTranslateDuration": [0.01, 0.01] }
                """;
        return Source(($"All{variant}", """ "TotalTime": 0.15 """, string.Join(',', commands)));

        // C# would write True and False, which are not JSON.
        static string Flag(bool value) => value ? "true" : "false";
    }

    /// <summary>The contents of all pools that a class or its instance holds.</summary>
    private static IEnumerable<object> Pooled(Type type, object? owner) =>
        from field in type.GetFields(BindingFlags.NonPublic | BindingFlags.Static | BindingFlags.Instance)
        where field.Name.EndsWith("Pool")
        let stack = field.FieldType.GetField("_ObjectStack", BindingFlags.NonPublic | BindingFlags.Instance)!
        from item in (IEnumerable<object>)stack.GetValue(field.GetValue(owner))!
        select item;
}
