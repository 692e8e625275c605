using System.Diagnostics;
using System.Text;
using LuaRuntime;
using Stage;

namespace Scripts.Tests;

/// <summary>Whatever scripts call with whatever arguments, they get script errors, and the process lives.</summary>
public sealed class RandomCallTests
{
    [Fact]
    public async Task Random_calls_of_everything_never_end_the_process()
    {
        string folder = Directory.CreateTempSubdirectory("random-calls-").FullName, last = Path.Combine(folder, "last");
        ProcessStartInfo start = new(Environment.ProcessPath!, ["-class", typeof(RandomCalls).FullName!, "-explicit", "only", "-noColor"])
        {
            WorkingDirectory = folder, RedirectStandardOutput = true, RedirectStandardError = true,
            Environment = { ["RANDOM_CALLS"] = last, ["DOTNET_GCHeapHardLimit"] = "60000000" },
        };
        using Process child = Process.Start(start)!;
        using Timer limit = new(_ => child.Kill(), null, 120_000, Timeout.Infinite);
        Task<string> errors = child.StandardError.ReadToEndAsync();
        string output = await child.StandardOutput.ReadToEndAsync();
        await child.WaitForExitAsync();
        Assert.True(child.ExitCode == 0, $"ended with {child.ExitCode} after {File.ReadAllText(last)}\n{output}\n{await errors}");
        Directory.Delete(folder, true);
    }
}

/// <summary>What the child process runs.</summary>
public sealed class RandomCalls : ApiTest
{
    [Fact(Explicit = true)]
    public void All()
    {
        using FileStream last = new(Environment.GetEnvironmentVariable("RANDOM_CALLS")!, FileMode.Create, FileAccess.Write, FileShare.Read, 0);
        new ScriptRegistry(State).Function("tell", s =>
        {
            last.Position = 0;
            last.Write(Encoding.UTF8.GetBytes(Script.To<string>(s, 1).PadRight(200)));
            return 0;
        });
        State["ui"] = new SceneObject("ui", typeof(RectNode), typeof(Canvas), typeof(Stage.UI.Image)).Node;
        State.DoString("""
            local harmful = { Quit = 1, OpenUrl = 1 }
            local members, values = {}, { 0, 1, -1, 2.5, 1e300, -1e300, 0/0, 1/0, 2^31, '', 'a', 'text', ('x'):rep(3000), '\0\255', true, false, {}, { 1, 2 }, { x = 1, y = 2, z = 3 },
                print, function(...) return ... end, function() error 'mine' end, coroutine.create(print), 5LL, io.stdout, Stage.SceneNode, Stage.Camera, ui }
            local seen, classes, objects = {}, {}, {}
            local function collect(place, path)
                if seen[place] then return end
                seen[place] = true
                local meta = getmetatable(place)
                local class = type(meta) == 'table' and rawget(meta, 'class')
                if class and not class.members then values[#values + 1] = place.IntToEnum(1) end
                if class and class.members then
                    classes[path] = place
                    for _, kind in ipairs { 'members', 'getters', 'setters' } do
                        for name, f in pairs(class[kind]) do
                            if type(f) == 'function' and not harmful[name] then members[#members + 1] = { path .. '.' .. name, f, path } end
                        end
                    end
                end
                for name, inner in next, place do
                    if type(inner) == 'table' then collect(inner, path .. '.' .. name) end
                end
            end
            for name, place in pairs(_G) do
                if type(place) == 'table' and not package.loaded[name] then collect(place, name) end
            end
            assert(#members > 2000)
            table.sort(members, function(a, b) return a[1] < b[1] end)
            math.randomseed(7)
            local random = math.random
            local function keep(ok, ...)
                for i = 1, select('#', ...) do
                    local value = select(i, ...)
                    if ok and type(value) == 'userdata' then values[#values < 400 and #values + 1 or random(30, 400)] = value end
                end
                return ok
            end
            good, bad = 0, 0
            -- One object of each class that has any.
            function renew()
                local host = Stage.SceneObject.New('host', Stage.RectNode)
                for path, class in pairs(classes) do
                    local ok, object = pcall(host.AddComponent, host, class)
                    if not ok then ok, object = pcall(class.New) end
                    objects[path] = ok and object or host
                end
            end
            function calls(count)
                for _ = 1, count do
                    local member, arguments, n = members[random(#members)], {}, random(0, 5)
                    for i = 1, n do if random() < 0.9 then arguments[i] = values[random(#values)] end end
                    if random() < 0.7 then arguments[1] = objects[member[3]] end
                    tell(member[1] .. '/' .. n)
                    if random() < 0.2 then
                        local thread = coroutine.create(member[2])
                        keep(coroutine.resume(thread, unpack(arguments, 1, n)))
                    elseif keep(pcall(member[2], unpack(arguments, 1, n))) then good = good + 1 else bad = bad + 1 end
                end
            end
            """);
        for (int i = 0; i < 60; i++)
        {
            if (i % 6 == 0) State.DoString("renew()");
            State.DoString("calls(500)");
            Host.Step();
            State.ReleaseQueued();
        }
        Assert.True(State.DoString<bool>("return good > 5000 and bad > 2000"));
    }
}
