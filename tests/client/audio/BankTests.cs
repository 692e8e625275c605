using Packer;
using Stage;
using StageAudio;
using VQ.Manager;

namespace Client.Tests;

public sealed class BankTests : SoundTest
{
    private static string Packaged(string bank) => AppFrame.Util.AppContentPath() + "Audio/" + bank;

    private static string Downloaded(string bank) => AppFrame.Util.DataPath + "Audio/" + bank;

    [Fact]
    public void A_bank_loads_on_first_use_and_unloads_with_its_last_reference()
    {
        Assert.Equal(["Interface.bank"], Runtime.LoadedBanks.Keys);
        Sounds.PlayVoice("Hum");
        Assert.Equal(200f, Sounds.GetEventMaxDisProperty("Hum"));
        Assert.Matches(
            @"^Bank Count: 2 ; CurMempry : 0M .*\n\n.*\nBank Name: Effects.bank , Bank Size: \d+ KB\n$",
            Sounds.GetBankMemory()
        );
        SoundBankManager.LoadBank("Effects", false);
        SoundBankManager.UnloadBank("Effects");
        SoundBankManager.UnloadBank("Effects.bank");
        Assert.NotEqual(0, Listen().Peak);
        SoundBankManager.UnloadBank("Effects.bank");
        AssertPeak(0);

        SoundBankManager.UnloadBank("Interface.bank");
        Assert.False(SoundBankManager.CheckNeedLoadBank("Effects"));
    }

    [Fact]
    public void Waiting_banks_unload_each_after_its_own_minute()
    {
        Host.Clock.Step = 1f;
        foreach (string bank in new[] { "Effects.bank", "Music.bank", "Scene.bank", "Effects.bank" })
        {
            Sounds.CheckLoadBank(
                bank == "Music.bank" ? "Tune"
                : bank == "Scene.bank" ? "Swell"
                : "Beep"
            );
            SoundBankManager.JoinUnLoadBankList(bank);
            Frames(5);
        }
        Frames(42);
        Assert.Equal(4, Runtime.LoadedBanks.Count);
        Frames(8);
        Assert.Equal(["Effects.bank", "Interface.bank", "Scene.bank"], Runtime.LoadedBanks.Keys.Order());
        Frames(8);
        Assert.Equal(["Interface.bank", "Scene.bank"], Runtime.LoadedBanks.Keys.Order());
    }

    [Theory]
    [InlineData(0)]
    [InlineData(5000)]
    public void A_damaged_download_is_logged_and_plays_nothing(int position)
    {
        byte[] bytes = File.ReadAllBytes(Packaged("Effects.bank"));
        bytes[position] ^= 0x40;
        WholeFile.Write(Downloaded("Effects.bank"), bytes);
        Sounds.PlayVoice("Beep");
        AssertPeak(0);
        Assert.Contains(Log, line => line.Text.Contains("could not be loaded: Damaged"));
        Assert.Throws<BankLoadException>(() => SoundBankManager.LoadBank("Effects", true));

        File.Delete(Downloaded("Effects.bank"));
        Sounds.PlayVoice("Beep");
        AssertPeak(0.5);
    }

    [Fact]
    public void A_bank_name_cannot_lead_out_of_the_folder()
    {
        WholeFile.Write(Downloaded("../Outside.bank"), File.ReadAllBytes(Packaged("Effects.bank")));
        SoundBankManager.LoadBank("../Outside", false);
        Assert.Single(Runtime.Banks);
        Assert.Contains(Log, line => line.Text.StartsWith("[QUAVER] bankPath"));
    }

    [Fact]
    public void Only_a_sound_that_no_bank_uses_is_a_clip()
    {
        Assert.True(VQ_ResourceManager.LoadAsset<AudioClip>("tone") == null);
        Assert.Equal(0.5f, VQ_ResourceManager.LoadAsset<AudioClip>("clip")!.Length);
    }

    [Fact]
    public void The_identifier_table_keeps_the_first_path_of_an_identifier()
    {
        QuaverGUIDAssetObject table = new() { Guid2Events = [new("1", "event:/a"), new("1", "event:/b")] };
        table.OnLoad();
        table.OnSave();
        Assert.Equal([new("1", "event:/a")], table.Guid2Events);
    }

    [Fact]
    public void The_sound_table_keeps_the_first_of_a_name_and_saves_what_it_loaded()
    {
        SoundDataAssetObject table = new()
        {
            SoundList = [new("a", "event:/x/a", "One"), new("a", "event:/y/a", "Two"), new("b", "event:/b", "Two")],
        };
        table.OnLoad();
        table.OnLoad();
        Assert.Equal("One", table.AllSound["a"].BankName);
        Assert.Equal(["One"], table.Stop2UnloadBankList);
        SoundDataAssetObject.SoundData[] before = [.. table.SoundList];
        table.OnSave();
        Assert.Equal(before, table.SoundList);
    }

    [Theory]
    [InlineData(
        "A.bank.json",
        """{ "Events": { "x/Hit": { "Sounds": ["s"] }, "y/Hit": { "Sounds": ["s"] } } }""",
        "sound name \"Hit\""
    )]
    [InlineData("A.bank.json", """{ "Events": { "Hit": { "Sounds": ["lost"] } } }""", "no sound \"lost\"")]
    [InlineData("A.bank.json", """{ "Events": { "Hit": { "Sounds": ["s"], "Distance": [9, 2] } } }""", "range")]
    [InlineData(
        "A.bank.json",
        """{ "Events": { "Hit": { "Sounds": ["s"], "VolumeBy": { "Wind": {} } } } }""",
        "\"Wind\""
    )]
    [InlineData("b.sound.json", """{ "Parts": [{ "Notes": "C4 H4" }] }""", "\"H4\" is not a note")]
    [InlineData("b.sound.json", """{ "Length": 1e9, "Parts": [{ "Tone": [1, 1] }] }""", "\"Length\"")]
    [InlineData("b.ogg", "OggS and nothing", "Ogg Vorbis")]
    [InlineData("b.wav", "RIFF", "WAV")]
    public void The_packer_names_the_file_and_the_fault(string path, string text, string message)
    {
        WholeFile.Write($"{Folder}/source/s.sound.json", """{ "Length": 0.1, "Parts": [{ "Noise": [900, 300] }] }""");
        WholeFile.Write($"{Folder}/source/{path}", text);
        SourceError error = Assert.Single(ContentPacker.Pack([Folder + "/source"], Folder + "/packed"));
        Assert.Equal(path, error.File);
        Assert.Contains(message, error.Message);
    }

    [Fact]
    public void Music_is_encoded_again_only_when_its_own_recipe_changes()
    {
        void Write(string path, string text) => WholeFile.Write($"{Folder}/source/{path}", text);
        IReadOnlyList<SourceError> Pack() =>
            ContentPacker.Pack([Folder + "/source"], Folder + "/packed", Folder + "/cache");
        byte[] PackedBank() =>
            File.ReadAllBytes(Directory.GetFiles(Folder + "/packed", "A.bank", SearchOption.AllDirectories).Single());
        Write("tune.sound.json", """{ "Length": 3.5, "Parts": [{ "Tone": [220, 220] }] }""");
        Write("A.bank.json", """{ "Events": { "Tune": { "Sounds": ["tune"] } } }""");
        Assert.Empty(Pack());
        byte[] first = PackedBank();

        FfmpegTool.WhileMissing(() =>
        {
            Write("scripts/Main.lua", "print(1)");
            Assert.Empty(Pack());
            Assert.Equal(first, PackedBank());
            Write("A.bank.json", """{ "Events": { "Tune": { "Sounds": ["tune"], "Loop": true } } }""");
            Assert.Empty(Pack());
            Assert.NotEqual(first, PackedBank());
            Write("tune.sound.json", """{ "Length": 4, "Parts": [{ "Tone": [220, 220] }] }""");
            Assert.Contains(Pack(), error => error.Message.Contains("ffmpeg cannot be started"));
        });
        Assert.Empty(Pack()); // the failure was not cached
    }
}
