/*
 * Drives ActionPreview, which plays a skill action between an attacking and a hit model, on a
 * small content pack written out as texts. Start builds a preview with a camera, a SkillMag and
 * the given commands, and steps one frame. Each test then plays through a method, a key or a
 * button, steps frames and checks the models, the camera, the loaded scene or the exported file.
 * Faults holds the errors that count as failures.
 */
using AppFrame;
using SkillEditor;
using Stage;
using Stage.Scenes;
using static SkillEditor.ActionEnum;

namespace Client.Tests;

public sealed class ActionPreviewTests() : ProbeTest(Content.Value)
{
    /// <summary>
    /// Built on first use and shared by the tests. The order in pack.json numbers the scenes, so
    /// Bare is 0 and Paved is 1. Playable and Layered extend Model and map the short name Attack02
    /// to the looping clip Raise, whose single pose lifts the sword to height 9.
    /// </summary>
    private static readonly Lazy<string> Content = new(() =>
        PackedContent.OfTexts(
            ("pack.json", """{ "scenes": ["Bare", "Paved"] }"""),
            ("Bare.scene.json", """{ "objects": [] }"""),
            (
                "Paved.scene.json",
                """
                { "objects": [
                  { "name": "CommCamera", "Camera": {} },
                  { "BoxCollider": { "Center": [200, 2.5, 205], "Size": [4, 1, 4] }, "NavSurface": { "Data": "Paths" } } ] }
                """
            ),
            ("Paths.asset.json", """{ "class": "NavMeshData", "Scene": "Paved" }"""),
            (
                "Model.template.json",
                """
                { "Animator": { "Controller": "Moves" },
                  "children": [{ "name": "sword_wpr", "BoxCollider": { "IsTrigger": true }, "ColliderListener": {} }] }
                """
            ),
            (
                "Playable.template.json",
                """
                { "template": "Model", "PlayableAnimator": {
                  "runtimeAnimatorController": "Moves", "clipDatas": [{ "shortName": "Attack02", "fullName": "Raise" }] } }
                """
            ),
            (
                "Layered.template.json",
                """
                { "template": "Model", "PlayableLayerAnimator": {
                  "runtimeAnimatorController": "Moves", "clipDatas": [{ "shortName": "Attack02", "fullName": "Raise" }] } }
                """
            ),
            (
                "Raise.asset.json",
                """
                { "class": "AnimationClip", "Length": 1, "Wrap": "Loop", "Poses": [{ "Move": { "sword_wpr": [0, 9, 0] } }] }
                """
            ),
            (
                "Moves.asset.json",
                """
                { "class": "AnimatorController", "Parameters": { "Fight": false, "Charging": false },
                  "Layers": [{ "Name": "Base", "States": [{ "Name": "Idle" }, { "Name": "Attack01" }] }] }
                """
            ),
            ("Next.bytes", "\n\u0003Jab") // An encoded action with only a name.
        )
    );

    /// <summary>The errors besides the sound manager's, whose tables this content lacks.</summary>
    private string[] Faults => Array.FindAll(Errors, text => !text.StartsWith("[QUAVER]"));

    [Fact]
    public void The_two_models_face_each_other_and_the_action_plays_once_after_a_second()
    {
        // The author callback switches on playOnAwake, so no key or method call starts the action
        // here.
        ActionPreview preview = Start(p => p.playOnAwake = true, HideSword());
        SceneNode sword = preview.attackHero!.Node.GetChild(0);

        Assert.True(ActionProcess.PREVIEWMODE);
        Assert.True(preview.attackHero.Node.Forward.Near(Vector3.Right));
        Assert.True(preview.hitHero!.Node.Forward.Near(-Vector3.Right));
        Assert.Equal(Vector3.Right, preview.hitHero.Node.Position);
        Assert.Equal([1, 2], preview.GetComponentsInChildren<ColliderListener>().Select(one => one.actorId));
        // Model declares its sword collider as a trigger, so this shows that the preview clears
        // the flag on its copies.
        Assert.DoesNotContain(preview.GetComponentsInChildren<Collider>(), collider => collider.IsTrigger);
        // Counting the frame in Start, the sword is still shown after 46 frames, hidden after 56
        // and shown again after 86. This encloses the wait of one second and the command's half
        // second.
        Frames(45);
        Assert.True(sword.Owner.ActiveSelf);
        Frames(10);
        Assert.False(sword.Owner.ActiveSelf);
        Frames(30);
        Assert.True(sword.Owner.ActiveSelf);
        Assert.Empty(Faults);
    }

    [Fact]
    public void Space_plays_the_trigger_button_opens_the_gate_and_zero_stops()
    {
        ActionCommandInfoWraperV1 gated = HideSword();
        // The command now waits for the Trigger button, although the action itself is already
        // playing.
        gated.m_Trigger = true;
        ActionPreview preview = Start(null, gated);
        SceneObject sword = preview.attackHero!.Node.GetChild(0).Owner;
        // Pushes the hit model away first, so the check after Space proves that playing puts it
        // back one unit from the attacker.
        preview.UpdateHitHeroPos(7f);

        Tap(KeyCode.Space);
        Assert.Equal(Vector3.Right, preview.hitHero!.Node.LocalPosition);
        Assert.True(sword.ActiveSelf);
        Press("Trigger");
        Assert.False(sword.ActiveSelf);
        // Zero stops the action while the sword is hidden, and stopping must bring it back.
        Tap(KeyCode.Alpha0);
        Assert.True(sword.ActiveSelf);
    }

    [Theory]
    [InlineData("Model", 2f)]
    [InlineData("Playable", 1f)] // It speeds up its graph, not the animator.
    [InlineData("Layered", 2f)]
    public void The_preview_animates_and_answers_in_place_of_the_scripts(string model, float speed)
    {
        // The command speeds the animation up twofold. Model and Layered show this as an animator
        // speed of 2, while Playable leaves the animator at 1.
        ActionCommandInfoWraperV1 swing = new()
        {
            m_CommandType = CommandTypeE.Animation,
            m_DurationTime = 1f,
            m_AnimationBool = true,
            m_AnimationSpeed = 2f,
        };
        ActionPreview preview = Start(p => p.attackHeroPrefab = PackagedResources.Load<SceneObject>(model), swing);
        Animator animator = preview.attackHero!.GetComponent<Animator>()!;
        ActionProcess player = preview.attackHero.GetComponent<ActionProcess>()!;
        ColliderListener[] colliders = preview.GetComponentsInChildren<ColliderListener>();

        preview.Play();
        Frames(2);

        Assert.True(animator.GetCurrentAnimatorStateInfo(0).IsName("Attack01"));
        Assert.Equal((true, true, speed), (animator.GetBool("Fight"), animator.GetBool("Charging"), animator.Speed));
        // The first collider belongs to actor 1 and the second to actor 2, so this is a hit
        // between the two models; the next call, with one collider on both sides, must be refused.
        Assert.True(player.AttackHandle(colliders[0], colliders[1], 0, 0));
        Assert.False(player.AttackHandle(colliders[0], colliders[0], 0, 0));
        Assert.Equal(Vector3.Right, player.WarningStart(0));
        // The name is read from Next.bytes, which shows that the preview finds packed actions by
        // their file name.
        Assert.Equal("Jab", player.GetSkillInfo("Next")!.m_Name);
    }

    [Theory]
    [InlineData("Playable")]
    [InlineData("Layered")]
    public void A_looping_clip_plays_for_as_long_as_its_command(string model)
    {
        // This condition reaches the clip by its short name Attack02, which both templates map to
        // Raise.
        ActionCommandInfoWraperV1 raise = new()
        {
            m_CommandType = CommandTypeE.Animation,
            m_DurationTime = 1f,
            m_AnimationTriggerCondition = (int)ControllerConditionE.NORMAL2,
            m_AnimationMaskType = (int)EActiveLayerIndex.Full,
        };
        ActionPreview preview = Start(p => p.attackHeroPrefab = PackagedResources.Load<SceneObject>(model), raise);
        SceneNode sword = preview.attackHero!.Node.GetChild(0);

        // The clip loops and would hold the sword up forever, so only the end of the one-second
        // command can lower it: it is still at 9 after 40 frames and back at 0 after 65.
        preview.Play();
        Frames(40);
        Assert.Equal(9f, sword.LocalPosition.Y, 0.01f);
        Frames(25);
        Assert.Equal(0f, sword.LocalPosition.Y, 0.01f);
    }

    [Fact]
    public void An_action_of_three_frames_is_exported_as_four_records()
    {
        ActionPreview preview = Start(null, HideSword());
        // A total of 0.05 seconds ends within the five frames stepped below and gives the three
        // frames that are recorded.
        preview.skillMag!.SkillInfo.m_TotalTime = 0.05f;
        preview.Node.Position = new(1f, 2f, 3f);
        string file = Util.DataPath + "Pos/Cut.xyz";
        // The first run has the export flag off and must leave no file, so the file read later
        // comes from the second run.
        preview.Play();
        Frames(5);
        Assert.False(File.Exists(file));

        preview.IsExportXYZ = true;
        preview.Play();
        Frames(5);

        byte[] bytes = File.ReadAllBytes(file);
        // Four records of 20 bytes make 80. Each begins with a 32-bit integer, and these read 3,
        // 0, 1, 2, so the record that starts with 3 stands before those of frames 0 to 2.
        Assert.Equal(80, bytes.Length);
        Assert.Equal([3, 0, 1, 2], bytes.Chunk(20).Select(record => BitConverter.ToInt32(record)));
        // The last 12 bytes are three floats, the position that was given to the preview above.
        Assert.Equal([1f, 2f, 3f], bytes[^12..].Chunk(4).Select(number => BitConverter.ToSingle(number)));
        Assert.True(preview.IsPlayOve);
        // The flag is cleared by the export, so another run writes a file only when it is set
        // again.
        Assert.False(preview.IsExportXYZ);
    }

    [Fact]
    public void A_name_that_leaves_the_folder_is_not_exported()
    {
        ActionPreview preview = Start(p => p.IsExportXYZ = true, HideSword());
        // Joined to the Pos folder, this name would point to its parent. The recursive search
        // below covers that place too, since it starts at Folder.
        preview.skillMag!.SkillInfo.m_Name = "../Cut";

        preview.Play();
        Frames(40);

        Assert.Empty(Directory.GetFiles(Folder, "*.xyz", SearchOption.AllDirectories));
        Assert.False(preview.IsPlayOve);
        Assert.NotEmpty(Faults);
    }

    [Fact]
    public void Stepping_back_loads_the_last_scene_and_takes_its_ground_and_camera()
    {
        // The preview begins at entry 0. Stepping back wraps to entry 2 and then goes to entry 1,
        // both Paved; stepping forward twice passes entry 2 and wraps to entry 0, which is Bare.
        ActionPreview preview = Start(p => p.sceneIndexs = [0, 1, 1]);
        Camera own = preview.GetComponentInChildren<Camera>()!;

        Load("加载上一个场景");
        Assert.Equal("Paved", SceneManager.ActiveScene.Name);
        // The box in Paved is centred at height 2.5 and is 1 high, so its top lies at 3. It
        // reaches from 198 to 202 along X, so the preview has to come over from 205 to stand on
        // it.
        Assert.Equal(3f, preview.Node.Position.Y, 0.1f);
        Assert.InRange(preview.Node.Position.X, 200f, 202f);
        Assert.False(own.Owner.ActiveSelf);
        // The scene's camera takes over the distance of the preview's own camera, which is
        // switched off meanwhile.
        Assert.Equal(own.Node.LocalPosition.Z, CameraRotatPreview.Instance!.Node.LocalPosition.Z, 0.01f);

        Load("加载上一个场景"); // The same scene again: the new camera replaces the old one.
        Assert.Single(StageObject.FindAll<Camera>());
        Assert.True(CameraRotatPreview.Instance!.Node.Parent == preview.Node);

        Load("加载下一个场景");
        Load("加载下一个场景");
        Assert.Equal("Bare", SceneManager.ActiveScene.Name);
        // Bare has no ground, so the preview stands at 205, 0, 205, and its own camera is in use
        // again.
        Assert.Equal(new(205f, 0f, 205f), preview.Node.Position);
        Assert.True(own == Assert.Single(StageObject.FindAll<Camera>()));
        Assert.Single(StageObject.FindAll<ActionProcess>());
        Assert.Empty(Faults);

        // Steps through one scene change. Space is tapped while the scene is still loading, which
        // must cause no error; Faults is checked at the end. The two extra frames let the new
        // scene settle before anything is read.
        void Load(string button)
        {
            Press(button);
            Tap(KeyCode.Space); // There are no models now.
            StepUntil(() => !preview.loadingScene);
            Frames(2);
        }
    }

    [Fact]
    public void An_unknown_scene_is_logged_and_leaves_the_preview_usable()
    {
        ActionPreview preview = Start(null);

        // Start leaves sceneIndexs alone here, so the number 14 comes from the preview's own list,
        // while this content has two scenes.
        preview.LoadNextScene();
        Frames(2);

        Assert.Equal(["The content has no scene number 14."], Faults);
        Assert.False(preview.loadingScene);
        Assert.True(preview.attackHero != null);
    }

    [Fact]
    public void A_camera_command_drives_the_preview_camera_and_lets_it_recover()
    {
        // The camera rests at minus its radius, -10. During the command it is drawn back to -12
        // and the player loses control; after the recovery both return to what they were.
        ActionCommandInfoWraperV1 zoom = new()
        {
            m_CommandType = CommandTypeE.CameraTranslate,
            m_DurationTime = 0.5f,
            m_CameraTranslateDuration = [0.5f],
            m_CameraTranslateCastTime = [0.2f],
            m_CameraTranslateDistance = [20f],
            m_CameraTranslateNeedRecover = true,
            m_CameraTranslateRecover = 0.2f,
        };
        ActionPreview preview = Start(null, zoom);
        var camera = preview.GetComponentInChildren<Camera>()!.Owner.AddComponent<CameraRotatPreview>();
        camera.radius = 10f;

        preview.Play();
        Frames(20);
        Assert.Equal(-12f, camera.Node.LocalPosition.Z, 0.001f);
        Assert.False(camera.isPlayerControl);
        Frames(20);
        Assert.Equal(-10f, camera.Node.LocalPosition.Z, 0.001f);
        Assert.True(camera.isPlayerControl);
    }

    private static ActionCommandInfoWraperV1 HideSword() =>
        new()
        {
            m_CommandType = CommandTypeE.Conceal,
            m_DurationTime = 0.5f,
            m_HiddenWeaponMode = (int)ConcealModeE.RIGHT,
            m_HiddenOrShow = (int)ConcealTypeE.Conceal,
        };

    /// <summary>
    /// Builds a preview whose fields are set inside the Add callback, before the first frame. The
    /// author runs last, so a test can override the defaults, such as the model or playOnAwake. The
    /// frame afterwards is needed for attackHero and hitHero to exist.
    /// </summary>
    private ActionPreview Start(Action<ActionPreview>? author, params ActionCommandInfoWraperV1[] commands)
    {
        ActionPreview preview = Add<ActionPreview>(added =>
        {
            added.attackHeroPrefab = added.hitHeroPrefab = PackagedResources.Load<SceneObject>("Model");
            added.skillMag = added.Owner.AddComponent<SkillMag>();
            added.skillMag.SkillInfo = new()
            {
                m_Name = "Cut",
                m_TotalTime = 5f,
                m_CommandList = [.. commands],
            };
            added.playOnAwake = false;
            SceneNode eye = Add<Camera>().Node;
            eye.SetParent(added.Node);
            eye.LocalPosition = new(0f, 0f, -8f);
            author?.Invoke(added);
        });
        Frames(1);
        return preview;
    }
}
