using System.Globalization;
using System.Text.Json;
using VQ.Manager;

namespace VQ.SDK;

/// <summary>
/// Receives messages from the service SDKs and forwards each string unparsed to the function of the same name in the
/// scripts' table GameSDK. A bridge passes the log switches to Java once, when it is created.
/// </summary>
public class ZRSDKListener : VQ_SingletonSceneObject<ZRSDKListener>
{
    public bool EnableDebugLog = true;
    public bool EnableZRSDKLog = true;
    public bool EnableZRShareLog = true;
    public bool EnableLeBianLog = true;
    public bool EnableNativeAPILog = true;
    public bool EnableZRAIHelpLog = true;

    /// <summary>The name of the object to which Java sends its messages.</summary>
    public new string Name => Instance.Owner.Name;

    public void LeBian_QueryUpdateCB(string intString) => Forward(nameof(LeBian_QueryUpdateCB), intString);

    public void LeBian_GetDownloadProportionCB(string intString) =>
        Forward(nameof(LeBian_GetDownloadProportionCB), intString);

    public void LeBian_GetTwiceDownloadProportion_MessageCB(string intString) =>
        Forward(nameof(LeBian_GetTwiceDownloadProportion_MessageCB), intString);

    public void LeBian_GetTwiceDownloadProportion_ProgressCB(string intString) =>
        Forward(nameof(LeBian_GetTwiceDownloadProportion_ProgressCB), intString);

    public void LeBian_GetTwiceDownloadProportion_SpeedCB(string intString) =>
        Forward(nameof(LeBian_GetTwiceDownloadProportion_SpeedCB), intString);

    public void ZRShare_OpenShareResultCB(string jsonString) => Forward(nameof(ZRShare_OpenShareResultCB), jsonString);

    public void ZRVoice_SuccessCB(string jsonString) => Forward(nameof(ZRVoice_SuccessCB), jsonString);

    public void ZRVoice_FailureCB(string jsonString) => Forward(nameof(ZRVoice_FailureCB), jsonString);

    public void ZRAIHelp_OnMessageCountArrivedCB(string jsonString) =>
        Forward(nameof(ZRAIHelp_OnMessageCountArrivedCB), jsonString);

    public void ZRAIHelp_OnNetworkCheckResultCB(string jsonString) =>
        Forward(nameof(ZRAIHelp_OnNetworkCheckResultCB), jsonString);

    /// <summary>
    /// Handles the phone's volume keys by setting both music and effect volume. A text without a number is ignored.
    /// </summary>
    public void ZRVolume_OnValueChanged(string jsonString)
    {
        Note(nameof(ZRVolume_OnValueChanged), jsonString);
        if (VolumeIn(jsonString) is not { } volume)
            return;
        VQ_SoundManager sounds = VQ_SoundManager.GetInstance();
        sounds.BGMVolume = volume;
        sounds.SFXVolume = volume;
    }

    private static float? VolumeIn(string json)
    {
        try
        {
            string? text = Convert.ToString(
                JsonText.ReadObject(json).GetValueOrDefault("volume"),
                CultureInfo.InvariantCulture
            );
            return
                float.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out float volume)
                && float.IsFinite(volume)
                ? volume
                : null;
        }
        catch (Exception error) when (error is JsonException or ArgumentNullException)
        {
            return null;
        }
    }

    private void Forward(string method, string text)
    {
        Note(method, text);
        Util.CallMethod("GameSDK", method, text);
    }

    private void Note(string method, string text) => SDKLogger.Info(this, "{0} => {1}", method, text);
}
