using System.Globalization;
using VQ.IO;
using VQ.Manager;
using VQ.SDK;
using VQ.TCP;

namespace AppFrame;

/// <summary>Reads "Config/Application.ini" and hands its values to those who work by them.</summary>
public static class ApplicationConfig
{
    private const string Folder = "Config";
    private const string FileName = "Application.ini";

    /// <summary>
    /// One of the two actions comes, on the main thread. An error on the way, or in <paramref name="succeed"/>, ends
    /// the start.
    /// </summary>
    public static void Load(Action succeed, Action<string> failure) => Load(false, succeed, failure);

    /// <summary>A copy in the data folder that is no ini text gives way to the packaged one.</summary>
    private static void Load(bool packaged, Action succeed, Action<string> failure)
    {
        VQ_BinaryConfig loader = VQ_BinaryConfig.GetInstance();
        if (packaged)
            loader.LoadPackagedBytes(Folder, FileName, Arrived, GiveUp);
        else
            loader.LoadBytes(Folder, FileName, Arrived, GiveUp);

        void Arrived(byte[] text) => StartFailure.Guard(() => Read(text));

        void Read(byte[] text)
        {
            try
            {
                VQ_Config.GetInstance().LoadConfigINI(text);
            }
            catch (FormatException error)
            {
                GiveUp(error.Message);
                return;
            }
            Apply();
            if (string.IsNullOrEmpty(Text("Engine@NetworkModel")))
                failure($"{FileName} does not say which servers to use (Engine@NetworkModel).");
            else
                succeed();
        }

        void GiveUp(string error)
        {
            DebugLog.Error($"{(packaged ? "The packaged " : "")}{Folder}/{FileName}: {error}");
            if (packaged)
                failure($"{FileName} cannot be read.");
            else
                Load(true, succeed, failure);
        }
    }

    private static void Apply()
    {
        VQ_ResourceManager.EnableUseBundle = Flag("Engine@EnableUseBundle");
        VQ_SoundManager.GetInstance().EventPrefix = Text("Quaver@Event_Prefix");
        Native_Zip.commonThreadCount = Whole("UnZip@commonThreadCount");
        Native_Zip.lowConsumeThreadCount = SparingThreads(
            Text("UnZip@LowConsumeThreadRate"),
            SystemInfo.ProcessorCount
        );
        Native_Zip.OverwriteVersion = Whole("UnZip@OverwriteVersion");
        SDKLogger.SetEnable(string.Equals(Text("Engine@EnableSDKLog"), "True", StringComparison.OrdinalIgnoreCase));
        GameSocket.EnableSyncMessage = Flag("Engine@EnableSyncMessage");
        // Texts that are no numbers leave these three as the connection has them.
        if (int.TryParse(Text("Engine@HandleMessageMultiple"), CultureInfo.InvariantCulture, out int multiple))
            GameSocket.HandleMessageMultiple = multiple;
        if (int.TryParse(Text("Engine@WaitReplySeqListCount"), CultureInfo.InvariantCulture, out int count))
            GameSocket.WaitReplySeqListCount = count;
        if (float.TryParse(Text("Engine@WaitReplyTimeOut"), CultureInfo.InvariantCulture, out float seconds))
            GameSocket.WaitReplyTimeOut = seconds;
    }

    /// <summary>
    /// The rate is rounded, halves to even, before it is multiplied: 0.5 gives one thread, 2.5 two for each processor.
    /// </summary>
    public static int SparingThreads(string? rate, int processors)
    {
        if (double.TryParse(rate, CultureInfo.InvariantCulture, out double parsed) && double.IsFinite(parsed))
            return (int)Math.Clamp(Math.Round(parsed) * processors, 1, int.MaxValue);
        Complain("UnZip@LowConsumeThreadRate", rate);
        return 1;
    }

    private static string? Text(string key) => VQ_Config.GetInstance().GetValue(key);

    private static bool Flag(string key)
    {
        string? text = Text(key);
        if (!bool.TryParse(text, out bool flag) && text is not null)
            Complain(key, text);
        return flag;
    }

    private static int Whole(string key)
    {
        string? text = Text(key);
        if (!int.TryParse(text, out int number) && text is not null)
            Complain(key, text);
        return number;
    }

    private static void Complain(string key, string? text) =>
        DebugLog.Error(text is null ? $"{FileName}: {key} is missing." : $"{FileName}: {key} cannot be \"{text}\".");
}
