using VQ.SDK;

namespace VQ.Manager;

/// <summary>
/// The older script API of the SDKs. Gift codes, text checks and two device readings work; the operations without a
/// service in this build only log.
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
        DebugLog.Guard(() => YkWalletSDKManager.GetInstance().OnGameAwake()); // gift codes work without a wallet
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

    /// <summary>Checks a text that the player entered. The result goes to GameSDK.InputResult.</summary>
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

    /// <summary>Returns 0 for mobile data, 1 for a local network and -1 when offline.</summary>
    public int GetNetworkState() =>
        Application.NetworkReach switch
        {
            NetworkReach.CarrierData => 0,
            NetworkReach.LocalNetwork => 1,
            _ => -1,
        };

    /// <summary>Returns the charge from 0 to 100. An unknown charge counts as full.</summary>
    public int GetBatteryLevel() => (int)(MathF.Abs(SystemInfo.BatteryLevel) * 100f);
}
