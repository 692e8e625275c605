using System.Globalization;
using System.Security.Cryptography;
using System.Text;
using Stage;
using VQ.IO;

namespace Player;

/// <summary>The command-line options. An unknown or invalid option prints the usage.</summary>
public sealed record PlayerOptions
{
    private const string Usage = """
        usage: Player --content DIR [options]
          --content DIR       packaged content
          --data DIR          where the program keeps its files (default: the game's own folder among the user's data)
          --size WxH          size of the window or, headless, of the screen (default 1280x720)
          --title TEXT        the title of the window
          --headless          no window and no driver
          --step SECONDS      every frame advances the clock by this, as fast as work in flight allows
          --frames N          quit after N frames
          --input FILE        plays clicks, drags, keys and texts from a file
          --screenshot FILE   writes the last frame as PNG
          --record FILE       writes all sound as WAV
          --log               prints the engine log
          --slow MS           tells why frames took longer than this, in milliseconds
          --draws DIR         records what is drawn, for a smooth first session
          --set NAME=VALUE    sets a device fact or, when there is none of that name, a stored setting
          --answers FILE      overrides the default answers of the phone's SDKs
          --journal FILE      writes every call into the phone's SDKs, logins and payments included
          --console           sends each line "OBJECT METHOD TEXT" of the standard input as a message of the phone
        """;

    public string Content { get; private set; } = "";
    public string Data { get; private set; } = "";
    public string Title { get; private set; } = "Client";
    public int Width { get; private set; } = 1280;
    public int Height { get; private set; } = 720;
    public bool Headless { get; private set; }
    public float? Step { get; private set; }
    public int? Frames { get; private set; }
    public InputReplay? Input { get; private set; }
    public string? Screenshot { get; private set; }
    public string? Record { get; private set; }
    public string? Draws { get; private set; }
    public bool Log { get; private set; }

    /// <summary>The milliseconds that a frame may take before the terminal tells why it was slow.</summary>
    public double? Slow { get; private set; }
    public string? PhoneAnswers { get; private set; }
    public string? PhoneJournal { get; private set; }
    public bool PhoneConsole { get; private set; }
    public List<(string Name, string Value)> Settings { get; } = [];

    public HostOptions Host =>
        new(Content, Data)
        {
            Title = Title,
            Headless = Headless,
            Width = Width,
            Height = Height,
            Step = Step,
            OutlivesOwnErrors = true,
            ContentKey = Packaged("Engine@AssetKey"),
        };

    /// <summary>Returns the options, or an error message with what to do about it.</summary>
    public static (PlayerOptions? Options, string? Error) Parse(string[] args)
    {
        PlayerOptions options = new();
        for (int i = 0; i < args.Length; i++)
        {
            string name = args[i];
            if (name == "--headless")
            {
                options.Headless = true;
                continue;
            }
            if (name == "--log")
            {
                options.Log = true;
                continue;
            }
            if (name == "--console")
            {
                options.PhoneConsole = true;
                continue;
            }
            if (i + 1 == args.Length)
                return Refused($"{name} is no option, or lacks its value");
            string value = args[++i];
            try
            {
                if (value.Length == 0 || !options.Take(name, value))
                    return Refused($"{name} {value} does not fit");
            }
            catch (Exception error) when (error is FormatException or IOException or UnauthorizedAccessException)
            {
                return (null, error.Message);
            }
        }
        if (options.Content.Length == 0)
            return Refused("--content is missing");
        if (!Directory.Exists(options.Content))
            return (null, $"There is no folder {options.Content}");
        if (options.Data.Length == 0)
            options.Data = options.OwnFolder();
        return (options, null);

        static (PlayerOptions?, string) Refused(string reason) => (null, $"{reason}\n{Usage}");
    }

    /// <summary>
    /// Games that shared a folder would start with each other's downloaded scripts and stored settings. One whose
    /// configuration gives no name is known by where it lies.
    /// </summary>
    private string OwnFolder()
    {
        string name = (Packaged("Version@GameName") ?? "").Replace('/', '_').Trim('.', ' ');
        if (name.Length == 0)
            name = Convert.ToHexStringLower(MD5.HashData(Encoding.UTF8.GetBytes(Content)));
        return Path.Combine(
            Environment.GetFolderPath(
                Environment.SpecialFolder.LocalApplicationData,
                Environment.SpecialFolderOption.DoNotVerify
            ),
            "phone-client",
            name
        );
    }

    /// <summary>Reads a setting of the packaged configuration.</summary>
    private string? Packaged(string key)
    {
        VQ_Config config = new();
        try
        {
            config.LoadConfigINI(File.ReadAllBytes(Content + "/files/Config/Application.ini"));
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException or FormatException)
        {
            // The client tells what is wrong with the file. The lines before a wrong one count.
        }
        return config.GetValue(key);
    }

    private bool Take(string name, string value)
    {
        switch (name)
        {
            case "--content":
                Content = Path.GetFullPath(value);
                return true;
            case "--data":
                Data = Path.GetFullPath(value);
                return true;
            case "--title":
                Title = value;
                return true;
            case "--input":
                Input = InputReplay.Parse(File.ReadLines(value));
                return true;
            case "--screenshot":
                Screenshot = value;
                return true;
            case "--draws":
                Draws = Path.GetFullPath(value);
                return true;
            case "--record":
                Record = value;
                return true;
            case "--answers":
                PhoneAnswers = value;
                return File.Exists(value);
            case "--journal":
                PhoneJournal = value;
                return true;
            case "--step":
                Step =
                    float.TryParse(value, CultureInfo.InvariantCulture, out float step) && step is > 0f and <= 3600f
                        ? step
                        : null;
                return Step is not null;
            case "--slow":
                Slow =
                    double.TryParse(value, CultureInfo.InvariantCulture, out double slow) && slow is >= 0 ? slow : null;
                return Slow is not null;
            case "--frames":
                Frames = int.TryParse(value, out int frames) && frames > 0 ? frames : null;
                return Frames is not null;
            case "--size":
                string[] sides = value.Split('x');
                if (
                    sides.Length != 2
                    || !int.TryParse(sides[0], out int width)
                    || !int.TryParse(sides[1], out int height)
                )
                    return false;
                (Width, Height) = (width, height);
                return width is >= 16 and <= 16384 && height is >= 16 and <= 16384;
            case "--set":
                int equals = value.IndexOf('=');
                if (equals < 1)
                    return false;
                var (key, written) = (value[..equals], value[(equals + 1)..]);
                Settings.Add((key, written));
                return !DeviceFacts.Has(key) || new DeviceFacts().TrySet(key, written);
            default:
                throw new FormatException($"{name} is no option\n{Usage}");
        }
    }
}
