namespace VQ.SDK;

/// <summary>The voice chat operations. This base class logs each and returns default values.</summary>
public class ZRVoice_Platform : ServiceBridge
{
    private protected override string JavaPrefix => "ZRVoice_";

    /// <summary>Not logged, because scripts poll it.</summary>
    public int GetKeyValue(int key) => Fetch("GetKeyValue", -1, key);

    public void StartRecord() => Run("StartRecord");

    public void StopRecord() => Run("StopRecord");

    public void CancelRecord() => Run("CancelRecord");

    public void PlayRecord(string? fileId) => Run("PlayRecord", fileId);

    public void PlayRecordChangeVoice(string? fileId, int type) => Run("PlayRecordChangeVoice", fileId, type);

    public void SpeechToText(string? fileId) => Run("SpeechToText", fileId);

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
