using Player;
using Stage;
using Stage.Assets;
using Tests;

namespace Client.Tests;

public sealed class PlayerOptionsTests
{
    [Theory]
    [InlineData("--content", "/", "--size", "800x600", true)]
    [InlineData("--content", "/", "--size", "800", false)]
    [InlineData("--content", "/", "--step", "0", false)]
    [InlineData("--content", "/", "--slow", "often", false)]
    [InlineData("--content", "/", "--wrong", "1", false)]
    [InlineData("--content", "/", "--set", "BatteryLevel=full", false)]
    [InlineData("--content", "/", "--set", "AnySetting=full", true)]
    [InlineData("--content", "/", "--input", "/no such file", false)]
    [InlineData("--content", "/", "--data", "", false)]
    [InlineData("--content", "/no such folder", "--size", "800x600", false)]
    public void A_wrong_option_is_refused(string a, string b, string c, string d, bool fits) =>
        Assert.Equal(fits, PlayerOptions.Parse([a, b, c, d]).Options is not null);

    [Fact]
    public void Each_game_has_a_data_folder_of_its_own()
    {
        string root = Directory.CreateTempSubdirectory("games-").FullName;
        string?[] names = ["Fox", "Card/Duel", "..", "", null];
        string[] folders = [.. names.Select(Data)];
        Assert.Equal(["Fox", "Card_Duel"], folders[..2].Select(Path.GetFileName));
        Assert.Equal(5, folders.Distinct().Count());
        Assert.Single(folders.Select(Path.GetDirectoryName).Distinct());
        Directory.Delete(root, true);

        string Data(string? name, int number)
        {
            string content = Directory.CreateDirectory($"{root}/{number}").FullName;
            if (name is not null)
                WholeFile.Write(content + "/files/Config/Application.ini", $"[Version]\nGameName = {name}\n");
            return PlayerOptions.Parse(["--content", content]).Options!.Data;
        }
    }

    [Fact]
    public void Packaged_resources_open_only_with_the_key_of_their_game()
    {
        string content = PackedContent.OfTexts(
            ("files/Config/Application.ini", "[Engine]\nAssetKey = sixteen letters!\n"),
            ("Camp.scene.json", """{ "objects": [] }""")
        );
        Assert.Throws<InvalidDataException>(() => PackFile.Open(content + "/" + ContentStore.PackName));

        string data = Directory.CreateTempSubdirectory("sealed-").FullName;
        using (
            StageHost host = new(
                PlayerOptions.Parse(["--content", content, "--data", data, "--headless"]).Options!.Host
            )
        )
            Assert.Equal(["Camp"], host.Scenes.BuildList);
        Directory.Delete(data, true);
    }
}
