/*
 * Offers the voice operations as static calls and passes each to the method of the same name on a
 * shared bridge. The bridge is created when platform is first read, and its constructor registers
 * the listener and initializes the Java class before the operation goes out. Arguments and results
 * pass through unchanged.
 */
namespace VQ.SDK;

/// <summary>Voice messages and voice rooms. Asynchronous results go to <see cref="ZRSDKListener"/>.</summary>
public static partial class ZRVoiceManager
{
    [PerHost]
    private static ZRVoice_Platform platform
    {
        // Creates the bridge once and then returns the stored one. If the constructor throws,
        // nothing is stored and the next call tries again.
        get => field ??= new ZRVoice_Android();
        set;
    }
    private static ZRVoice_Platform mPlatform => platform;

    /// <summary>
    /// Even a query creates the bridge if it is the first call, so it can trigger the registration
    /// in Java.
    /// </summary>
    public static int GetKeyValue(int key) => mPlatform.GetKeyValue(key);

    public static void StartRecord() => mPlatform.StartRecord();

    public static void StopRecord() => mPlatform.StopRecord();

    public static void CancelRecord() => mPlatform.CancelRecord();

    public static void PlayRecord(string? fileId) => mPlatform.PlayRecord(fileId);

    public static void PlayRecordChangeVoice(string? fileId, int type) => mPlatform.PlayRecordChangeVoice(fileId, type);

    public static void SpeechToText(string? fileId) => mPlatform.SpeechToText(fileId);

    /// <summary>
    /// The int queries hand back what the bridge returns, including its default of -1, so check for
    /// a negative number before using it.
    /// </summary>
    public static int GetVoiceFileDuration(string? filePath) => mPlatform.GetVoiceFileDuration(filePath);

    public static void StopPlayFile() => mPlatform.StopPlayFile();

    public static void CancelRecording() => mPlatform.CancelRecording();

    public static int GetMicLevel() => mPlatform.GetMicLevel();

    public static void SetMicVolume(int volume) => mPlatform.SetMicVolume(volume);

    public static int GetMicVolume() => mPlatform.GetMicVolume();

    public static int GetSpeakerLevel() => mPlatform.GetSpeakerLevel();

    public static void SetSpeakerVolume(int volume) => mPlatform.SetSpeakerVolume(volume);

    public static int GetSpeakerVolume() => mPlatform.GetSpeakerVolume();

    /// <summary>
    /// The room type is a plain number and is not checked here; a null roomId is passed on too.
    /// </summary>
    public static void EnterRoom(string? roomId, int roomType) => mPlatform.EnterRoom(roomId, roomType);

    public static void ExitRoom() => mPlatform.ExitRoom();

    public static void ChangeRoomType(int roomType) => mPlatform.ChangeRoomType(roomType);

    public static void EnableMic(bool isEnable) => mPlatform.EnableMic(isEnable);

    public static void SetAudioMicVolume(int volume) => mPlatform.SetAudioMicVolume(volume);

    public static void EnableSpeaker(bool isEnable) => mPlatform.EnableSpeaker(isEnable);

    public static void SetAudioSpeakerVolume(int volume) => mPlatform.SetAudioSpeakerVolume(volume);

    public static void EnableAudioCaptureDevice(bool isEnable) => mPlatform.EnableAudioCaptureDevice(isEnable);

    public static void EnableAudioSend(bool isEnable) => mPlatform.EnableAudioSend(isEnable);

    public static void EnableAudioPlayDevice(bool isEnable) => mPlatform.EnableAudioPlayDevice(isEnable);

    public static void EnableAudioRecv(bool isEnable) => mPlatform.EnableAudioRecv(isEnable);

    public static void EnableLoopBack(bool isEnable) => mPlatform.EnableLoopBack(isEnable);
}
