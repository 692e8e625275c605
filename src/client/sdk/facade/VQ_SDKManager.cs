using VQ.SDK;

namespace VQ.Manager;

/// <summary>
/// The older script API of the SDKs: gift codes, text checks and two device readings work; what this build has no
/// service for only logs.
/// </summary>
public class VQ_SDKManager : VQ_SingletonSceneObject<VQ_SDKManager>
{
    private CDKeySDKImpl? m_CDKeyImpl;

    protected override void WhenCreated()
    {
        SDKManagerCB.GetInstance();
        SDKLogger.Must(
            this,
            "SDKMacro => \nNoSDK = False\nNoZRUnion = False\nNoBugly = True\nNoCDKey = False\nNoCloudVoice = False\nNoJPush = True"
        );
        YkWalletSDKManager.GetInstance().OnGameAwake();
        m_CDKeyImpl = CDKeySDKImpl.GetInstance();
        m_CDKeyImpl.SDKInit(true);
    }

    public void BuglySetConfig(string channel, string uid) { }

    public void OnPointEvent(string pointValue, string? extensionValue = null) =>
        LogPoint(nameof(OnPointEvent), pointValue, extensionValue);

    public void OnPointEventRepeat(string pointValue, string? extensionValue = null) =>
        LogPoint(nameof(OnPointEventRepeat), pointValue, extensionValue);

    private void LogPoint(string name, string pointValue, string? extensionValue) =>
        SDKLogger.Info(
            this,
            $"{name} => pointValue = {pointValue}"
                + (extensionValue is null ? "" : ", extensionValue = " + extensionValue)
        );

    public void OnChatLogin(string userId, string roomId) => SDKLogger.Info(this, nameof(OnChatLogin));

    public bool OnChatRecording() => false;

    public void OnChatStartRecord(string voiceId) => SDKLogger.Info(this, nameof(OnChatStartRecord));

    public void OnChatStopRecord() => SDKLogger.Info(this, nameof(OnChatStopRecord));

    public bool OnChatPlaying() => false;

    public void OnChatPlayRecord(bool onPlay, string filePath) => SDKLogger.Info(this, nameof(OnChatPlayRecord));

    public void OnChatPlayUpload(bool onPlay, string fileUrl) => SDKLogger.Info(this, nameof(OnChatPlayUpload));

    /// <param name="cdkey">The JSON text of a <see cref="CDKeyExchangeArgs"/>.</param>
    public void OnCDKeyExchange(string cdkey) => m_CDKeyImpl!.SDKExchange(cdkey);

    /// <summary>Checks a text of the player's; the answer comes to GameSDK.InputResult.</summary>
    public void OnInput(string json)
    {
        SDKLogger.Info(this, nameof(OnInput));
        Words.BadWordManager.GetInstance().Post(new JD<InputAskArgs>(json).Data);
    }

    public string GetRegistrationId() => "";

    public void GetAlias(Action<int, string>? callback) { }

    public void SetAlias(string alias, Action<int>? callback = null) { }

    public void GetTags(Action<int, string[]>? callback) => callback?.Invoke(0, []);

    public void SetTags(string[] tags, Action<int>? callback = null) { }

    public void AddLocalNotification(int nid, string title, string content, int delaySecond, string jsonExtra) { }

    public void AddLocalNotificationByDate(
        int nid,
        string title,
        string content,
        int year,
        int mon,
        int day,
        int hour,
        int min,
        int sec,
        string jsonExtra
    ) { }

    public void RemoveLocalNotification(int nid) { }

    public void ClearAllNotifications() { }

    public void SetEnableLogger(bool boo) => SDKLogger.SetEnable(boo);

    /// <summary>0 over the carrier, 1 over a local network, -1 without one.</summary>
    public int GetNetworkState() =>
        Application.NetworkReach switch
        {
            NetworkReach.CarrierData => 0,
            NetworkReach.LocalNetwork => 1,
            _ => -1,
        };

    /// <summary>0 to 100; a device that cannot tell counts as full.</summary>
    public int GetBatteryLevel() => (int)(MathF.Abs(SystemInfo.BatteryLevel) * 100f);
}
