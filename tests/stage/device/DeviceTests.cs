/*
 * Checks that stored settings survive on disk with their types, and that device facts can be set
 * by name. Settings are changed through the static StoredSettings, written when the host steps or
 * is disposed, and read back through a new SettingsStore on the same file, so the assertions see
 * what reached the disk and not what is in memory.
 */
using Stage;

namespace Stage.Tests;

public class DeviceTests : HostTest
{
    [Fact]
    public void Settings_reach_the_file_with_the_frame_and_keep_their_types()
    {
        StoredSettings.SetInt("i", 7);
        StoredSettings.SetFloat("f", 2f);
        StoredSettings.SetString("s", "ü\n");
        Host.Settings.SetWritten("any", "3");
        StoredSettings.SetInt("gone", 1);
        StoredSettings.DeleteKey("gone");
        Host.Step();

        SettingsStore again = new(Host.Settings.File);
        Assert.Equal(
            (7, 2f, "ü\n", false),
            (again.GetInt("i"), again.GetFloat("f"), again.GetString("s"), again.Has("gone"))
        );
        // A value set in written form has no fixed type, so "3" can be read as an integer, a float
        // or a string.
        Assert.Equal((3, 3f, "3"), (again.GetInt("any"), again.GetFloat("any"), again.GetString("any")));
        // A typed value is not converted: asking for another type gives the fallback.
        Assert.Equal((5, "x"), (again.GetInt("f", 5), again.GetString("i", "x")));
    }

    [Fact]
    public void What_could_not_be_written_is_written_when_the_program_ends()
    {
        // A directory under this name gets in the way of the save, so the frames below cannot
        // write the settings.
        string obstacle = Directory.CreateDirectory(Host.Settings.File + ".new").FullName;
        StoredSettings.SetInt("i", 7);
        Frames(3);
        // Three frames pass, but the failure may be logged only once.
        Assert.Single(Log, line => line.Kind == LogKind.Exception);
        Directory.Delete(obstacle);
        Host.Dispose();
        Assert.Equal(7, new SettingsStore(Host.Settings.File).GetInt("i"));
    }

    /// <summary>
    /// The rows are text cut off halfway, a JSON null, an object without content, and an empty
    /// file. Valid JSON therefore counts as damaged too when the expected parts are missing.
    /// </summary>
    [Theory]
    [InlineData("{\"Integers\":{\"a\"")]
    [InlineData("null")]
    [InlineData("{}")]
    [InlineData("")]
    public void Damaged_settings_start_empty_say_so_and_are_kept_aside(string content)
    {
        string file = Path.Combine(Folder, "damaged.json");
        File.WriteAllText(file, content);
        SettingsStore settings = new(file);
        Assert.False(settings.Has("a"));
        Assert.Contains(Log, l => l.Kind == LogKind.Error);
        settings.SetInt("b", 1);
        settings.Save();
        // The save replaces the settings file, so the old content must have been put aside under
        // another name.
        Assert.Equal(content, File.ReadAllText(file + ".damaged"));
    }

    /// <summary>
    /// The result is false for a value that the fact does not accept as well as for a name that
    /// does not exist.
    /// </summary>
    [Theory]
    [InlineData("batterylevel", "0.25", true)]
    [InlineData("NetworkReach", "CarrierData", true)]
    [InlineData("PhotosReadable", "maybe", false)]
    [InlineData("Colour", "red", false)]
    public void Facts_are_set_by_name(string name, string value, bool known) =>
        Assert.Equal(known, Host.Device.TrySet(name, value));
}
