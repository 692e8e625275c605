/*
 * Bakes a small walkable floor with a wall on it, puts an agent there and drives it from Lua. One
 * test follows a planned route to its end, the other shakes the agent with extreme values for 3000
 * frames. Both use the Lua globals that the constructor sets: at, which makes a vector, and guard,
 * the agent.
 */
using Stage;
using Stage.Navigation;

namespace Scripts.Tests;

public sealed class NavigationTests : ApiTest
{
    public NavigationTests()
    {
        NavBaker baker = new();
        // The floor covers 0 to 20 in x and z with its top at y = 0. The wall below fills x 9 to
        // 11 and z 0 to 10, so the only way past it is through z above 10.
        baker.AddBox(Matrix4x4.Trs(new(10, -0.5f, 10), Quaternion.Identity, new(20, 1, 20)));
        baker.AddBox(Matrix4x4.Trs(new(10, 1, 5), Quaternion.Identity, new(2, 4, 10)));
        new SceneObject("Paths").AddComponent<NavSurface>().Data = baker.Bake(new());
        new SceneObject("Guard", typeof(NavAgent)).Node.Position = new(2, 0, 2);
        // Makes vectors from plain tables, as these tests do not run the boot script Vectors.lua.
        State.DoString<bool>(
            "function at(x, y, z) return setmetatable({ x = x, y = y, z = z }, Vector3) end return true",
            "test"
        );
        State.DoString<bool>(
            "guard = Stage.SceneObject.Find('Guard'):GetComponent(Stage.Navigation.NavAgent) return true",
            "test"
        );
    }

    [Fact]
    public void A_script_sends_an_agent_around_a_wall()
    {
        const string send = """
            local goal, path = at(18, 0, 2), Stage.Navigation.NavPath.New()
            local blocked, hit = guard:Raycast(goal, nil)
            guard.ObstacleAvoidance = Stage.Navigation.ObstacleAvoidance.Low
            guard:CalculatePath(goal, path)
            guard:SetDestination(goal)
            return ('%s %.1f %s %s'):format(tostring(blocked), hit.Position.x, tostring(#path.Corners > 2), tostring(path.Status))
            """;
        // The straight line from x = 2 is blocked at 8.5, half a unit before the wall's face at 9,
        // since the mesh keeps its distance from walls. More than two corners means that the path
        // bends between start and goal.
        Assert.Equal("true 8.5 true Complete", State.DoString<string>(send, "test"));
        Frames(500);

        // The agent must have arrived, not just stopped: its path is used up and it stands within
        // about 0.1 of x = 18.
        Assert.True(State.DoString<bool>("return not guard.HasPath and guard.Node.Position.x > 17.9", "test"));
    }

    /// <summary>The random calls of everything never have a mesh under their agents, so these do.</summary>
    [Fact]
    public void Extreme_values_never_take_an_agent_off_the_mesh_or_break_a_frame()
    {
        // The fixed seed makes each run repeat the same calls. The numbers include NaN, both
        // infinities and values far off the floor. A second agent, a carving obstacle and a link
        // change too, so that the guard also meets a mesh and a neighbour in motion.
        const string prepare = """
            math.randomseed(1)
            local numbers = { 0, 0/0, 1/0, -1/0, 1e30, -1e30, 1e-30, 1e6, -1, 0.5, 3, 12, 17 }
            local function number() return numbers[math.random(#numbers)] end
            local function vector() return at(number(), math.random(2) == 1 and 0 or number(), number()) end
            local other = Stage.SceneObject.Instantiate(guard.Owner):GetComponent(Stage.Navigation.NavAgent)
            local rock = Stage.SceneObject.New('Rock'):AddComponent(Stage.Navigation.NavObstacle)
            local link = Stage.SceneObject.New('Link'):AddComponent(Stage.Navigation.NavLink)
            rock.CarveOnlyStationary = false
            local function any(list) return list[math.random(#list)] end
            local calls = {
                function(a) a[any { 'Speed', 'Radius', 'Height', 'Acceleration', 'AngularSpeed', 'StoppingDistance', 'BaseOffset' }] = number() end,
                function(a) a[any { 'Velocity', 'Destination', 'Destination', 'NextPosition' }] = vector() end,
                function(a) a[any { 'Warp', 'Move', 'SetDestination' }](a, vector()) end,
                function(a) a:Raycast(vector(), nil) a:FindClosestEdge(nil) a:SamplePathPosition(number(), number(), nil) end,
                function(a) a:SetAreaCost(number(), number()) a.Path = other.Path a:CompleteLink() end,
                function() rock[any { 'Center', 'Size', 'Velocity' }] = vector() rock.Carving = math.random(2) == 1 end,
                function() link[any { 'From', 'To' }] = vector() end,
            }
            accepted = 0
            function Shake()
                for _ = 1, 5 do
                    if pcall(any(calls), any { guard, other }) then accepted = accepted + 1 end
                end
                return true
            end
            return true
            """;
        State.DoString<bool>(prepare, "test");
        SceneNode guard = SceneObject.Find("Guard")!.Node;
        for (int frame = 0; frame < 3000; frame++)
        {
            State.DoString<bool>("return Shake()", "test");
            Host.Step();
            // The floor's own bounds. A NaN position fails as well, because .NET orders NaN below
            // every number.
            Assert.InRange(guard.Position.X, 0, 20);
            Assert.InRange(guard.Position.Z, 0, 20);
        }
        Assert.Empty(Log);
        // Of 3000 * 5 = 15000 calls, at least 7000 must get through, or the test would shake
        // nothing, and at least 1000 must be refused.
        Assert.InRange(State.DoString<int>("return accepted", "test"), 7000, 14000);
    }
}
