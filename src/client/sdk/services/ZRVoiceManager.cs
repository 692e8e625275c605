/*
 * Passes voice message and voice room operations to Java through a ZRVoice_Android bridge. Its
 * constructor registers the listener and initializes the Java class, so both have been requested
 * before the first operation goes out. Commands go through Run and return nothing, while queries
 * go through Ask or Fetch and return an int at once. Volumes, room types and file ids are passed
 * on without any check.
 */
namespace VQ.SDK;

/// <summary>Voice messages and voice rooms. Results that take time come to <see cref="ZRSDKListener"/>.</summary>
public static class ZRVoiceManager
{
    /// <summary>
    /// Value builds the bridge from this factory, and building it already calls Java twice, so the
    /// first use does more than the one operation asked for.
    /// </summary>
    private static readonly HostOwned<ZRVoice_Platform> platform = new(() => new ZRVoice_Android());
    private static ZRVoice_Platform mPlatform => platform.Value;

    public static int GetKeyValue(int key) => mPlatform.GetKeyValue(key);
    /// <summary>
    /// Returns nothing, so success cannot be read from the call. ZRSDKListener has
    /// ZRVoice_SuccessCB and ZRVoice_FailureCB for voice results and forwards them to the scripts.
    /// </summary>
    public static void StartRecord() => mPlatform.StartRecord();
    public static void StopRecord() => mPlatform.StopRecord();
    public static void CancelRecord() => mPlatform.CancelRecord();
    public static void PlayRecord(string? fileId) => mPlatform.PlayRecord(fileId);
    public static void PlayRecordChangeVoice(string? fileId, int type) => mPlatform.PlayRecordChangeVoice(fileId, type);
    public static void SpeechToText(string? fileId) => mPlatform.SpeechToText(fileId);
    /// <summary>
    /// Takes a path, whereas PlayRecord and SpeechToText take a file id. Both are strings, so the
    /// compiler does not notice a mix-up.
    /// </summary>
    public static int GetVoiceFileDuration(string? filePath) => mPlatform.GetVoiceFileDuration(filePath);
    public static void StopPlayFile() => mPlatform.StopPlayFile();
    /// <summary>
    /// Not an alias of CancelRecord: the two are sent under different operation names.
    /// </summary>
    public static void CancelRecording() => mPlatform.CancelRecording();
    public static int GetMicLevel() => mPlatform.GetMicLevel();
    public static void SetMicVolume(int volume) => mPlatform.SetMicVolume(volume);
    public static int GetMicVolume() => mPlatform.GetMicVolume();
    public static int GetSpeakerLevel() => mPlatform.GetSpeakerLevel();
    public static void SetSpeakerVolume(int volume) => mPlatform.SetSpeakerVolume(volume);
    public static int GetSpeakerVolume() => mPlatform.GetSpeakerVolume();
    public static void EnterRoom(string? roomId, int roomType) => mPlatform.EnterRoom(roomId, roomType);
    public static void ExitRoom() => mPlatform.ExitRoom();
    public static void ChangeRoomType(int roomType) => mPlatform.ChangeRoomType(roomType);
    public static void EnableMic(bool isEnable) => mPlatform.EnableMic(isEnable);
    /// <summary>
    /// A separate operation from SetMicVolume. GetMicVolume is the only microphone volume query
    /// here, and there is none named after this setter.
    /// </summary>
    public static void SetAudioMicVolume(int volume) => mPlatform.SetAudioMicVolume(volume);
    public static void EnableSpeaker(bool isEnable) => mPlatform.EnableSpeaker(isEnable);
    public static void SetAudioSpeakerVolume(int volume) => mPlatform.SetAudioSpeakerVolume(volume);
    public static void EnableAudioCaptureDevice(bool isEnable) => mPlatform.EnableAudioCaptureDevice(isEnable);
    public static void EnableAudioSend(bool isEnable) => mPlatform.EnableAudioSend(isEnable);
    public static void EnableAudioPlayDevice(bool isEnable) => mPlatform.EnableAudioPlayDevice(isEnable);
    public static void EnableAudioRecv(bool isEnable) => mPlatform.EnableAudioRecv(isEnable);
    public static void EnableLoopBack(bool isEnable) => mPlatform.EnableLoopBack(isEnable);
}

public class ZRVoice_Platform : ServiceBridge
{
    /// <summary>
    /// Covers the operations below. The two calls in the constructor of ZRVoice_Android carry the
    /// prefix ZRSDK_ instead and go straight to Java.Call.
    /// </summary>
    private protected override string JavaPrefix => "ZRVoice_";

    /// <summary>Not logged: scripts ask again and again.</summary>
    public int GetKeyValue(int key) => Fetch("GetKeyValue", -1, key);
    /// <summary>
    /// The strings given to Run, Ask and Fetch select the Java operation, so renaming a C# method
    /// must leave its string alone.
    /// </summary>
    public void StartRecord() => Run("StartRecord");
    public void StopRecord() => Run("StopRecord");
    public void CancelRecord() => Run("CancelRecord");
    public void PlayRecord(string? fileId) => Run("PlayRecord", fileId);
    public void PlayRecordChangeVoice(string? fileId, int type) => Run("PlayRecordChangeVoice", fileId, type);
    public void SpeechToText(string? fileId) => Run("SpeechToText", fileId);
    /// <summary>
    /// Passes -1 as the default result, as the other queries do, so a caller should treat a
    /// negative number as no answer rather than as a duration.
    /// </summary>
    public int GetVoiceFileDuration(string? filePath) => Ask("GetVoiceFileDuration", -1, filePath);
    public void StopPlayFile() => Run("StopPlayFile");
    public void CancelRecording() => Run("CancelRecording");
    public int GetMicLevel() => Ask("GetMicLevel", -1);
    public void SetMicVolume(int volume) => Run("SetMicVolume", volume);
    public int GetMicVolume() => Ask("GetMicVolume", -1);
    public int GetSpeakerLevel() => Ask("GetSpeakerLevel", -1);
    public void SetSpeakerVolume(int volume) => Run("SetSpeakerVolume", volume);
    public int GetSpeakerVolume() => Ask("GetSpeakerVolume", -1);
    public void EnterRoom(string? roomId, int roomType) => Run("EnterRoom", roomId, roomType);
    public void ExitRoom() => Run("ExitRoom");
    /// <summary>
    /// Carries only the type and no room id, unlike EnterRoom.
    /// </summary>
    public void ChangeRoomType(int roomType) => Run("ChangeRoomType", roomType);
    public void EnableMic(bool isEnable) => Run("EnableMic", isEnable);
    public void SetAudioMicVolume(int volume) => Run("SetAudioMicVolume", volume);
    public void EnableSpeaker(bool isEnable) => Run("EnableSpeaker", isEnable);
    public void SetAudioSpeakerVolume(int volume) => Run("SetAudioSpeakerVolume", volume);
    public void EnableAudioCaptureDevice(bool isEnable) => Run("EnableAudioCaptureDevice", isEnable);
    public void EnableAudioSend(bool isEnable) => Run("EnableAudioSend", isEnable);
    public void EnableAudioPlayDevice(bool isEnable) => Run("EnableAudioPlayDevice", isEnable);
    public void EnableAudioRecv(bool isEnable) => Run("EnableAudioRecv", isEnable);
    public void EnableLoopBack(bool isEnable) => Run("EnableLoopBack", isEnable);
}

public sealed class ZRVoice_Android : ZRVoice_Platform
{
    public ZRVoice_Android()
    {
        // Needed first, because its Name tells Java which object to send results to.
        ZRSDKListener listener = ZRSDKListener.GetInstance();
        // The two switches are both bool, so swapping them would compile and silently switch the
        // wrong log. They are read only here; changing them later does not reach Java through this
        // class.
        ZRVoice_AndroidNative.Java.Call("ZRSDK_OnGame", listener.Name, listener.EnableDebugLog, listener.EnableZRSDKLog);
        // Follows the registration, so that Java already knows the listener when it initializes.
        ZRVoice_AndroidNative.Java.Call("ZRSDK_OnInit");
    }

    private protected override JavaService Java => ZRVoice_AndroidNative.Java;
}

internal static class ZRVoice_AndroidNative
{
    public static readonly JavaService Java = new("com.zembrano.qmrt.ZRSDK");
}
