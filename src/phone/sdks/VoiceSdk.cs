using System.Text.Json;

namespace Phone;

/// <summary>
/// Voice messages and rooms without a microphone: everything succeeds, and volumes and switches are remembered.
/// </summary>
internal sealed class VoiceSdk : JavaClass
{
    private const string Prefix = "ZRVoice_";
    private const string RecordingId = "1";

    public VoiceSdk()
        : base("com.zembrano.qmrt.ZRSDK")
    {
        SetsListener("ZRSDK_OnGame(SBB)");

        foreach (string operation in new[] { "StartRecord()", "StopRecord()", "ExitRoom()", "ChangeRoomType(I)" })
            Succeeds(operation, _ => RecordingId);
        foreach (
            string operation in new[]
            {
                "PlayRecord(S)",
                "PlayRecordChangeVoice(SI)",
                "SpeechToText(S)",
                "EnterRoom(SI)",
            }
        )
            Succeeds(operation, call => call.Text(0));

        foreach (string volume in new[] { "MicVolume", "SpeakerVolume", "AudioMicVolume", "AudioSpeakerVolume" })
            Does($"{Prefix}Set{volume}(I)", call => Settings[volume] = call.Int(0));
        foreach (string volume in new[] { "MicVolume", "SpeakerVolume" })
            Gives($"{Prefix}Get{volume}()I", _ => Settings.GetValueOrDefault(volume, 100));
        foreach (
            string part in new[]
            {
                "Mic",
                "Speaker",
                "AudioCaptureDevice",
                "AudioSend",
                "AudioPlayDevice",
                "AudioRecv",
                "LoopBack",
            }
        )
            Does($"{Prefix}Enable{part}(B)", call => Settings[part] = call.Flag(0));

        Gives("ZRVoice_GetVoiceFileDuration(S)I", _ => 1000);
        RecordsOnly(
            "ZRSDK_OnInit()",
            "ZRVoice_GetKeyValue(I)I",
            "ZRVoice_CancelRecord()",
            "ZRVoice_StopPlayFile()",
            "ZRVoice_CancelRecording()",
            "ZRVoice_GetMicLevel()I",
            "ZRVoice_GetSpeakerLevel()I"
        );
    }

    public Dictionary<string, object> Settings { get; } = [];

    private void Succeeds(string signature, Func<Invocation, string?> id) =>
        Does(
            Prefix + signature,
            call =>
                call.Reply(
                    "ZRVoice_SuccessCB",
                    JsonSerializer.Serialize(new { type = signature.Split('(')[0], id = id(call) })
                )
        );
}
