using System.Globalization;
using VQ.IO;
using VQ.Manager;
using VQ.SDK;
using VQ.TCP;

namespace AppFrame;

/// <summary>Reads "Config/Application.ini" and applies its values to the subsystems that use them.</summary>
public static class ApplicationConfig
{
    private const string Folder = "Config";
    private const string FileName = "Application.ini";

    /// <summary>
    /// Calls exactly one of the two actions, on the main thread. An exception while loading, or in <paramref
    /// name="succeed"/>, aborts the start.
    /// </summary>
    public static void Load(Action succeed, Action<string> failure) => Load(false, succeed, failure);

    /// <summary>
    /// Falls back to the packaged file if the copy in the data folder cannot be used, for example because it is empty.
    /// </summary>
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
            if (string.IsNullOrEmpty(Text("Engine@NetworkModel")))
            {
                GiveUp("It does not say which servers to use (Engine@NetworkModel).");
                return;
            }
            Apply();
            succeed();
        }

        void GiveUp(string error)
        {
            DebugLog.Error($"{(packaged ? "The packaged " : "")}{Folder}/{FileName}: {error}");
            if (packaged)
                failure($"{FileName} cannot be used. {error}");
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
        // Values that are not numbers leave these three settings at the connection's defaults.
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
