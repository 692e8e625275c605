using System.Reflection;

namespace Client.Tests;

/// <summary>Scripts call the player at random from inside its own notices.</summary>
public sealed class ActionReentrancyTests : ActionTest
{
    private const string Script = """
        added, ended, faults, locks, budget, last = {}, {}, {}, {}, 0, 0
        local names = { "All", "All", "Cast", "Loop", "Guard", "Gated", "Hum", "Sing", "Cut", "Empty" }
        local clearing, gone, mayBreak = 0, false, false

        function add()
            last = last + 1
            added[last] = clearing == 0 and not gone or nil
            play(names[math.random(#names)], last, math.random(8) > 1)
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
            for name in ("Animation AnimationBool AnimationSpeedChange PlaySkillVO GetSkillInfo"):gmatch("%S+") do
                p["On" .. name .. "Lua"] = meddle
            end
            local withSkill = "StartSkill RunningSkill MainHoldSkill HoldSkill EndSkill CanMove CanUseSkill CanUseSkillEnd "
                .. "ComboMoment NextAction SingingBarStart SingingBarEnd"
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
        Begin($"math.randomseed({seed}) {Script}");
        VQ.Manager.VQ_SoundManager.GetInstance().CheckLoadBank("Hum");
        Log.Clear(); // Loading a bank is logged as an error.
        for (int life = 0; life < 100; life++)
        {
            Lua.DoString($"equip({life} % 2 == 0)");
            for (int frame = 0; frame < 40; frame++)
            {
                Lua.DoString("frame()");
                Frames(1);
            }
            Lua.DoString("destroy()");
            NewCharacter();
        }
        Lua.DoString("check()");
        Assert.Equal("", Notices());
        Assert.Empty(Errors);
        Assert.InRange((double)Lua["last"]!, 1000, 100_000);
        Assert.Equal(0, ActionProcess.EffectCount);
        VQ.Manager.VQ_SoundManager.GetInstance().SearchAllSound((name, _) => Assert.Fail($"{name} is still attached."));

        object[] pooled =
        [
            .. Pooled(typeof(ActionProcess), null),
            .. Pooled(typeof(ProcessPoolManager), ProcessPoolManager.GetInstance()),
        ];
        Assert.Distinct(pooled);
        Assert.Equal(30, pooled.Select(item => item.GetType()).Distinct().Count()); // all but Attack, and ProcessData
    }

    /// <summary>The contents of all pools that a class or its instance holds.</summary>
    private static IEnumerable<object> Pooled(Type type, object? owner) =>
        from field in type.GetFields(BindingFlags.NonPublic | BindingFlags.Static | BindingFlags.Instance)
        where field.Name.EndsWith("Pool")
        let stack = field.FieldType.GetField("_ObjectStack", BindingFlags.NonPublic | BindingFlags.Instance)!
        from item in (IEnumerable<object>)stack.GetValue(field.GetValue(owner))!
        select item;
}
