using Stage.UI;
using Stage.UIEvents;
using VQ.AB;
using VQ.IO;
using VQ.Manager;

namespace VQ.UI;

/// <summary>
/// The window that is shown from start-up until the scripts take over. It starts the first update round, shows its
/// progress, and asks the player when a decision is needed.
/// </summary>
public partial class UIUpdateWindowView : BaseUIUpdateWindowView
{
    internal const string FontName = "KoHo_Bold";
    private static readonly Action Quit = () => Application.Quit();

    private DownloadLanguageJsonDataItem m_JsonData = new();

    /// <summary>Shows the question that is open, or that waits until the player has decided about a repair.</summary>
    private Action? askOpenQuestion;

    /// <summary>True while the player decides about a repair.</summary>
    internal bool OffersRepair { get; private set; }

    private static VQ_DownloadManager Update => VQ_DownloadManager.GetInstance();

    private static void Report(string actId, string arg = "") =>
        ZRBaseSDKManager.GetInstance().LogCustomEventDot(actId, arg);

    public override void OnOpened()
    {
        Subscribe(true);
        Answer(_btn_Fix, OnFixRes);
        Answer(_btn_Guide, OnGuideBtnClicked);
        _btn_Guide.Owner.SetActive(false);
        InitLanaguageAndStartUpdate();
    }

    /// <summary>Unsubscribes from the update's events.</summary>
    public void ClearEvents() => Subscribe(false);

    /// <summary>Subscribes or unsubscribes, for each of the update's events, the method of the same name.</summary>
    private void Subscribe(bool isSubscribed)
    {
        const System.Reflection.BindingFlags own =
            System.Reflection.BindingFlags.Instance | System.Reflection.BindingFlags.NonPublic;
        foreach (var updateEvent in typeof(VQ_DownloadManager).GetEvents())
        {
            if (typeof(UIUpdateWindowView).GetMethod(updateEvent.Name, own) is not { } method)
                continue;
            Delegate handler = method.CreateDelegate(updateEvent.EventHandlerType!, this);
            if (isSubscribed)
                updateEvent.AddEventHandler(Update, handler);
            else
                updateEvent.RemoveEventHandler(Update, handler);
        }
        Update.OnPrepareResourceStart -= OnPrepareResourceStart;
        Update.OnPrepareResourceProcess -= OnPrepareResourceProcess;
        Update.OnPrepareResourceFinish -= OnPrepareResourceFinish;
        if (!isSubscribed)
            return;
        Update.OnPrepareResourceStart += OnPrepareResourceStart;
        Update.OnPrepareResourceProcess += OnPrepareResourceProcess;
        Update.OnPrepareResourceFinish += OnPrepareResourceFinish;
    }

    public void InitLanaguageAndStartUpdate()
    {
        m_JsonData = VQ_LocalLanguageManager.GetInstance().m_JsonData ?? new();
        InitLanguageUITextFont();
        Update.OnUpdateMainBegin(1);
    }

    public void InitLanguageUITextFont()
    {
        string language = StoredSettings.GetString(AppConst.GetI18nLocalSaveLanguageKey());
        DebugLog.Info("InitLanguageUITextFont language: " + language);
        if (language != "Thai")
            return;
        Font? font = PackagedResources.Load<Font>(FontName);
        if (font == null)
            return;
        foreach (
            Text text in new[]
            {
                _info,
                _percent,
                _tipsConfirmTitle,
                _tipsButtonText,
                _tipsText,
                _msgText,
                _MessageboxTitle,
                _okBtnText,
                _cancelBtnText,
                _gameVersion,
            }
        )
            text.Font = font;
    }

    /// <summary>
    /// Formats a localised text. One that has no translation or an invalid format is shown unchanged.
    /// </summary>
    private static string Fill(string format, params object[] values)
    {
        try
        {
            return string.Format(format, values);
        }
        catch (FormatException error)
        {
            DebugLog.Error($"{format}: {error.Message}");
            return format;
        }
    }

    private void Show(string status) => _info.TextValue = status;

    private void Show(string status, float bar)
    {
        Show(status);
        _progress_value.FillAmount = bar;
    }

    private static void Answer(Button button, Action? clicked)
    {
        button.OnClick.RemoveAllListeners();
        button.OnClick.AddListener(() => clicked?.Invoke());
    }

    private static void Answer(Button button, SceneObject panel, Action? clicked) =>
        Answer(
            button,
            () =>
            {
                panel.SetActive(false);
                clicked?.Invoke();
            }
        );

    /// <summary>Lets Return press the button, and the arrow keys go on from it.</summary>
    private static void Select(Button button)
    {
        if (EventSystem.Current is var system && system != null)
            system.SetSelected(button.Owner);
    }

    /// <summary>Shows a message and offers to try again.</summary>
    public void ShowConfirmBox(string content, Action? okEvent)
    {
        _tipsPane.SetActive(true);
        _tipsText.TextValue = content;
        _tipsConfirmTitle.TextValue = m_JsonData.Tips_Title_Str;
        _tipsButtonText.TextValue = m_JsonData.Tips_Retry_Str;
        Answer(_tipsButton, _tipsPane, okEvent);
        Select(_tipsButton);
    }

    public void ShowMsgBox(string content, Action? okEvent, Action? cancelEvent) =>
        ShowMsgBox_New(content, m_JsonData.Tips_Confirm_Str, m_JsonData.Tips_Cancel_Str, okEvent, cancelEvent);

    public void ShowMsgBox_New(
        string content,
        string confirmStr,
        string cancelStr,
        Action? okEvent,
        Action? cancelEvent
    )
    {
        askOpenQuestion = () => Ask(content, confirmStr, cancelStr, Answered(okEvent), Answered(cancelEvent));
        if (!OffersRepair)
            askOpenQuestion();

        Action Answered(Action? then) =>
            () =>
            {
                askOpenQuestion = null;
                then?.Invoke();
            };
    }

    private void Ask(string content, string confirmStr, string cancelStr, Action okEvent, Action cancelEvent)
    {
        _msgboxPanel.SetActive(true);
        _msgText.TextValue = content;
        _MessageboxTitle.TextValue = m_JsonData.Tips_Title_Str;
        _okBtnText.TextValue = confirmStr;
        _cancelBtnText.TextValue = cancelStr;
        Answer(_okBtn, _msgboxPanel, okEvent);
        Answer(_cancelBtn, _msgboxPanel, cancelEvent);
        Select(OffersRepair ? _cancelBtn : _okBtn); // a repair deletes everything, so it takes more than one key
    }

    public void OnGameQuit() => Quit();

    /// <summary>Offers to delete all that was downloaded. The update's questions wait for the answer.</summary>
    public void OnFixRes()
    {
        OffersRepair = true;
        Ask(
            m_JsonData.FixRes_BoxStr,
            m_JsonData.Tips_Confirm_Str,
            m_JsonData.Tips_Cancel_Str,
            () =>
            {
                ClearEvents(); // the program ends, so a stopped download is no news
                DebugLog.Guard(VQ_ResourceManager_AB.FixRes);
                Quit();
            },
            () =>
            {
                OffersRepair = false;
                askOpenQuestion?.Invoke();
            }
        );
    }

    public void OnGuideBtnClicked() =>
        ZRBaseSDKManager.GetInstance().OpenWebView(VQ_Config.GetInstance().GetValue("Engine@GuidePage") ?? "");
}

/// <summary>A legacy window that is never opened.</summary>
public class UIUpdateWindowView_old : BaseUIUpdateWindowView;
