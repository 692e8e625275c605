/*
 * Drives objects, scenes, loads, web requests and application events from scripts and checks what
 * the scripts learn from them. The constructor's script builds a root with a camera-bearing arm
 * below it and defines hear, which joins its arguments into the global heard. Each row calls hear
 * either directly or from a callback, and the test steps the host until heard is set. A separate
 * test covers equality and lifetime of handles that belong to an object.
 */
using Stage;

namespace Scripts.Tests;

/// <summary>Objects, scenes, loads and the application as scripts use them.</summary>
public sealed class CoreClassTests : ApiTest
{
    /// <summary>
    /// Adds nothing to its base, so the equality, hash and validity seen in the test are those of
    /// TrackedReference.
    /// </summary>
    private sealed class Part(StageObject owner, string name) : TrackedReference(owner, name);

    /// <summary>
    /// hear uses table.concat, which takes only strings and numbers; a row that passes a boolean or
    /// a possible nil must wrap it in tostring.
    /// </summary>
    public CoreClassTests() =>
        State.DoString(
            """
            A, S, P = Stage.Application, Stage.Scenes.SceneManager, Stage.Profiling.Profiler
            root, arm = Stage.SceneObject.New('root'), Stage.SceneObject.New('arm', Stage.Camera)
            arm.Node:SetParent(root.Node)
            function hear(...) heard = table.concat({ ... }, ' ') end
            """
        );

    /// <summary>
    /// In the Rotate row the root turns 90 degrees about y and then moves 2 along its own z, which
    /// now points along x. The arm moves with its parent, and '%.2f' formats just the first
    /// returned number, its x: 2.00.
    /// </summary>
    [Theory]
    [InlineData(
        "arm:SetActive(false) hear(root:GetComponentsInChildren(Stage.Camera).Length, root.Node:GetComponentInChildren(Stage.Camera, true).Name)",
        "0 arm"
    )]
    [InlineData("hear(arm:GetComponentsInParent(Stage.SceneNode).Length, arm:GetComponent('Behaviour').Name)", "2 arm")]
    [InlineData(
        "root.Node:Rotate(0, 90, 0) root.Node:Translate(0, 0, 2) hear(('%.2f'):format(arm.Node:positionLuaGet()))",
        "2.00"
    )]
    [InlineData(
        "S.SceneUnloaded = S.SceneUnloaded + function(scene) hear(scene.Name, tostring(scene.IsValid)) end S.UnloadSceneAsync(S.CreateScene('cave'))",
        "cave false"
    )]
    [InlineData("hear(tostring(root.Scene == S.ActiveScene), root.Scene.RootCount)", "true 1")]
    [InlineData(
        "A.LogReceived = A.LogReceived + A.LogCallback(function(text) hear(text) end) Stage.DebugLog.InfoFormat('{0} and {1}', 1, 'b')",
        "1 and b"
    )]
    [InlineData("A.LowMemory = A.LowMemory + A.LowMemoryCallback(function() hear('low') end)", "low")]
    [InlineData("A.RequestAdvertisingId(function(id, allowed) hear(#id, tostring(allowed)) end)", "0 false")]
    [InlineData("P.Enabled = true P.BeginSample('a') P.EndSample() hear(P.GetSampleCount('a'), P.TimeArea)", "1 Time")]
    [InlineData(
        "local load = Stage.AssetArchive.LoadFromMemoryAsync('no archive') hear(tostring(load.Loaded), tostring(load.IsDone))",
        "nil true"
    )]
    [InlineData(
        "local R = Stage.PackagedResources hear(R.FindById(arm.InstanceId).Name, R.FindAll(Stage.Camera).Length > 0 and 'found')",
        "arm found"
    )]
    [InlineData(
        "local W = Stage.Web.WebRequest local r = W.Put('file:///none', 'x') r.Completed = r.Completed + function() hear(r.ResponseCode, W.MethodPut) end r:Send()",
        "405 PUT"
    )]
    [InlineData("Stage.Screen.SetResolution(640, 360, false) hear(Stage.Screen.Width, Stage.Screen.Height)", "640 360")]
    public void Scripts_reach(string script, string heard)
    {
        State.DoString(script);
        // Raised in every row, though only one script listens for it. It has to follow the script,
        // which is where that listener is added.
        Host.RaiseLowMemory();
        // A callback may come only in a later step, so heard cannot be read straight after the
        // script.
        StepUntil(() => State["heard"] is not null);
        Assert.Equal(heard, State["heard"]);
    }

    [Fact]
    public void Handles_on_one_part_are_equal_and_go_with_their_object()
    {
        SceneObject owner = new();
        Part run = new(owner, "run");
        State["a"] = run;
        // Same owner and same name as run but another instance: equality and hash must rest on
        // these two, while c differs by name alone.
        State["b"] = new Part(owner, "run");
        State["c"] = new Part(owner, "walk");
        Assert.True(
            State.DoString<bool>("return a == b and a ~= c and a:GetHashCode() == b:GetHashCode() and a.IsValid")
        );
        StageObject.DestroyNow(owner);
        // The variable still refers to an instance, so this needs the == of its type; Assert.Null
        // would look at the bare reference and fail.
        Assert.True(run == null);
    }
}
