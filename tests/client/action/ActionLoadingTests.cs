/*
 * Tests how VQ_BinaryConfig loads actions from a zip archive or by a manifest of single files, and
 * how ContentPacker builds that archive from JSON. Load puts an archive into the data folder,
 * starts the loading and steps the host until the actions are ready or an error is logged. Pack
 * runs the packer on a base with an empty archive and on the given sources, and its output can go
 * through Load again. The configuration is a singleton, so the test that loads in a loop calls
 * Destory after each round.
 */
using System.IO.Compression;
using AppFrame;
using Packer;
using Stage;

namespace Client.Tests;

public sealed class ActionLoadingTests : HostTest
{
    private const string ArchivePath = "ActionData/ActionData.zip";

    private static VQ_BinaryConfig Actions => VQ_BinaryConfig.GetInstance();

    private string[] Errors
    {
        get
        {
            // Warnings count as errors here. The result is a copy, so a caller can go through it
            // while the log grows.
            lock (Log)
                return [.. Log.Where(line => line.Kind != LogKind.Log).Select(line => line.Text)];
        }
    }

    private static byte[] Named(string name) =>
        new ActionSkillInfoWraperV1 { Name = name }
            .ToMemoryStream()
            .ToArray();

    private static byte[] Zip(params (string Name, byte[] Bytes)[] entries)
    {
        MemoryStream bytes = new();
        // The directory of a zip is written when the archive is disposed, so the bytes are
        // complete only after this block. ToArray still works on the stream that this closes.
        using (ZipArchive archive = new(bytes, ZipArchiveMode.Create))
            foreach (var (name, content) in entries)
            {
                ZipArchiveEntry entry = archive.CreateEntry(name);
                // A fixed time gives the same bytes in each run, which the seeded damage below
                // depends on. It has to be set before the entry is opened.
                entry.LastWriteTime = new DateTime(2000, 1, 1);
                using Stream stream = entry.Open();
                stream.Write(content);
            }
        return bytes.ToArray();
    }

    private void Load(byte[]? archive)
    {
        if (archive is not null)
            WholeFile.Write(Util.DataPath + ArchivePath, archive);
        // An error left from an earlier load would end the wait below at once.
        Log.Clear();
        Actions.LoadActionData();
        StepUntil(() => Actions.IsLoadActionConfigFinish || Errors.Length > 0);
    }

    [Fact]
    public void Actions_are_found_by_exact_file_name_and_the_first_entry_wins()
    {
        // The key is the file name without folder and extension, in its exact case. Two entries
        // share the key "Walk", and the earlier one stays.
        Load(Zip(("A/", []), ("A/Walk.bin", Named("first")), ("Walk.txt", Named("second"))));
        Assert.Empty(Errors);
        Assert.Equal(
            ["first", null, null, ""],
            new[] { "Walk", "walk", "Walk.bin", "" }.Select(name => Actions.GetActionData(name)?.Name)
        );
    }

    [Fact]
    public void However_fast_they_are_decoded_the_actions_are_there_from_the_same_frame_on()
    {
        WholeFile.Write(
            Util.DataPath + ArchivePath,
            Zip([.. Enumerable.Range(0, 5000).Select(i => ($"{i}", Array.Empty<byte>()))])
        );
        Actions.LoadActionData();
        bool isLoaded = false;
        while (!isLoaded)
        {
            Assert.False(Actions.IsLoadActionConfigFinish);
            Frames(1);
            isLoaded = Actions.IsLoadActionConfigFinish;
            // Lets the background work finish between two frames, the fastest decoding there can
            // be. If a worker set the flag itself, the check at the top of the loop would find it
            // set before the next frame has run.
            Assert.True(SpinWait.SpinUntil(() => Host.Work.Count == 0, 60_000));
        }
    }

    [Fact]
    public void A_damaged_entry_is_logged_and_ends_the_loading()
    {
        // The bytes of c.bin announce a command of 9 bytes and then stop. What came before it
        // stays loaded, and d is missing.
        Load(Zip(("a", []), ("b", []), ("c.bin", [0x12, 9]), ("d", [])));
        Assert.StartsWith(ArchivePath + " cannot be loaded. Entry \"c.bin\": ", Assert.Single(Errors));
        Assert.Equal((true, false), (Actions.GetActionData("b") is not null, Actions.GetActionData("d") is not null));
        Assert.False(Actions.IsLoadActionConfigFinish);
    }

    [Fact]
    public void A_missing_archive_is_logged()
    {
        Load(null);
        Assert.StartsWith(ArchivePath + " cannot be loaded.", Assert.Single(Errors));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Random_damage_gives_an_error_or_an_action_and_never_a_crash(bool inArchive)
    {
        Random random = new(21);
        byte[] action = ActionFormatTests.EveryField;
        int failures = 0;
        for (int round = 0; round < 150; round++)
        {
            byte[] bytes = inArchive ? Zip(("a", action)) : [.. action];
            // The headers at both ends of an archive are small, so every third round aims at them.
            int at = round % 3 == 0 ? (random.Next(-70, 32) + bytes.Length) % bytes.Length : random.Next(bytes.Length);
            // A negative offset has wrapped around, so -70 is now the 70th byte from the end,
            // while 0 to 31 stay at the front. The mask is never 0, so the byte does change.
            bytes[at] ^= (byte)random.Next(1, 256);
            bytes = round % 10 == 0 ? bytes[..at] : bytes;
            Load(inArchive ? bytes : Zip(("a", bytes)));

            Assert.Equal(Actions.IsLoadActionConfigFinish ? 0 : 1, Errors.Length);
            Assert.All(Errors, error => Assert.StartsWith(ArchivePath, error));
            // Damage to the archive may lose the entry but must not alter the action that comes
            // out. In the other case the damaged action may decode to different values, so it is
            // not compared.
            if (inArchive && Actions.GetActionData("a") is { } loaded)
                Assert.Equal(action, loaded.ToMemoryStream().ToArray());
            failures += Errors.Length;
            Actions.Destory();
        }
        // At least 20 failures and one success in 150 rounds show that both outcomes were tried.
        Assert.InRange(failures, 20, 149);
    }

    [Theory]
    [InlineData("Walk.bin\r\n\r\nsub/Run.bin\r", true)]
    [InlineData("Walk.bin\r\n../Run.bin", false)]
    public void A_manifest_lists_single_files_inside_the_folder(string manifest, bool loads)
    {
        WholeFile.Write(Util.DataPath + "ActionData/ActionDataMainfest.txt", manifest);
        // Run.bin exists outside the folder as well, so the second manifest fails for its path and
        // not for a missing file.
        foreach (string file in new[] { "ActionData/Walk.bin", "ActionData/sub/Run.bin", "Run.bin" })
            WholeFile.Write(Util.DataPath + file, Named(file));
        Actions.StartRoutine(Actions.LoadConfig());
        StepUntil(() => Errors.Length > 0); // Success logs its time as an error too.
        Frames(2);
        Assert.Equal((loads, loads), (Actions.IsLoadActionConfigFinish, Actions.GetActionData("Run") is not null));
        Assert.NotNull(Actions.GetActionData("Walk"));
    }

    private string[] Pack(params (string Path, string Text)[] sources)
    {
        _ = Actions; // The packer finds the message classes among the loaded assemblies.
        WholeFile.Write($"{Folder}/base/files/{ArchivePath}", Zip());
        foreach (var (path, text) in sources)
            WholeFile.Write($"{Folder}/sources/{path}", text);
        return
        [
            .. ContentPacker.Pack([Folder + "/base", Folder + "/sources"], Folder + "/out").Select(error => $"{error}"),
        ];
    }

    [Fact]
    public void The_packer_builds_the_archive_from_json_with_names()
    {
        // Enum names and numbers mix, and a vector is a list or an object. The false of IsHoldMove
        // has to survive although true is its default.
        const string Source = """
            { "TotalTime": 2, "CommandList": [
              { "CommandType": "Effect", "EffectBoneHook": "H_Hit", "EffectPositionOffset": [1, 2, 3], "IsHoldMove": false },
              { "CommandType": 26, "CameraTranslateType": ["BaseOnCamera", 1], "TranslateMidPoints": [{ "Y": 4 }] } ] }
            """;
        // Only .action.json is cut off, so the name keeps its dot.
        Assert.Empty(Pack(("skills/Fire.2.action.json", Source)));
        Load(File.ReadAllBytes($"{Folder}/out/files/{ArchivePath}"));
        ActionSkillInfoWraperV1 action = Actions.GetActionData("Fire.2")!;
        var (effect, camera) = (action.GetCommandList(0), action.GetCommandList(1));
        Assert.Equal(("Fire.2", 1, 5), (action.Name, effect.CommandType, effect.EffectBoneHook));
        Assert.Equal((3f, false, true), (effect.EffectPositionOffset.Z, effect.IsHoldMove, effect.IsHoldRotate));
        Assert.Equal([2, 1], camera.GetCameraTranslateType());
        Assert.Equal(4f, camera.GetTranslateMidPoints(0).Y);
    }

    [Theory]
    [InlineData(
        "b.action.json",
        "{ \"CommandList\": [\n{ \"StartTme\": 1 } ] }",
        "b.action.json(2): ActionCommandInfoV1 has no field \"StartTme\""
    )]
    [InlineData(
        "b.action.json",
        "{ \"CommandList\": [\n\n{ \"WarningShape\": \"Ring\" } ] }",
        "b.action.json(3): \"Ring\" stands where one of CIRCLE,"
    )]
    [InlineData("b.action.json", "{ \"CommandList\": [null] }", "b.action.json(1): An action has no null")]
    [InlineData("b/a.action.json", "{}", "b/a.action.json: a.action.json gives the action \"a\" too.")]
    [InlineData("files/" + ArchivePath, "Stands for an archive with entries.", "a.action.json: files/ActionData/")]
    public void The_packer_names_file_and_line_of_a_mistake(string path, string text, string error) =>
        Assert.StartsWith(error, Assert.Single(Pack(("a.action.json", "{}"), (path, text))));
}
