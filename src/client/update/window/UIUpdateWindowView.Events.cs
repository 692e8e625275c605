/*
 * Turns the update manager's events into status texts, bar positions and dialogs. Subscribe binds
 * an event to the non-public instance method of the same name, so a handler that is renamed or
 * made public can lose its event without an error, and its parameters must fit the event's
 * delegate. The checks move the bar through fixed marks up to 1, while download, extraction and
 * preparation each fill it anew. Dialogs pass the player's answer back to the manager or quit.
 */
using VQ.Manager;

namespace VQ.UI;

// Handlers for the update's events. They are found by the events' names.
public partial class UIUpdateWindowView
{
    private const float Configured = 0.4f;
    private const float Parsed = 0.6f;
    private const float Compared = 0.8f;
    /// <summary>
    /// Scales download and extraction so that only their success handlers fill the bar; halfway it
    /// stands at 0.495.
    /// </summary>
    private const float AlmostDone = 0.99f;

    private bool isPreparing;

    /// <summary>Advances the progress bar a little for each early phase.</summary>
    private void Step()
    {
        // From zero, three calls bring the bar to 0.3 and further ones add nothing, so it stays
        // below the Configured mark.
        if (_progress_value.FillAmount < 0.3f)
            _progress_value.FillAmount += 0.1f;
    }

    private static void Resume() => Update.OnUpdateMainTryAgain();

    /// <summary>
    /// The failure is reported when the player presses the button, not when it happens.
    /// </summary>
    private static Action ResumeAfter(int error) =>
        () =>
        {
            Report("Game_GetUpdate1st_Fail", error.ToString());
            Resume();
        };

    private void ShowNewVersion()
    {
        // With equal versions the label keeps its earlier text.
        if (Update.clientResVersion != Update.serverResVersion)
            _gameVersion.TextValue = Fill(
                m_JsonData.CurrVersionToNewVersion_Str,
                Update.packageVersion,
                Update.clientResVersion,
                Update.packageVersion,
                Update.serverResVersion
            );
    }

    private void OnUpdateStart(int updateTimes)
    {
        Show(m_JsonData.CheckUpdate_Str, 0f);
        _percent.TextValue = "";
    }

    private void OnServerConfigAsk()
    {
        // Step does nothing from 0.3 up, so without this reset a bar left high by an earlier
        // attempt would not show the early phases.
        if (_progress_value.FillAmount > Configured)
            _progress_value.FillAmount = 0f; // a failed download makes the update begin again
        OnServerInfoAskStart();
        _gameVersion.TextValue = Fill(m_JsonData.CurrVersion_Str, Update.packageVersion, Update.clientResVersion);
    }

    private void OnServerInfoAskStart()
    {
        Report("Game_GetVersion");
        Show(m_JsonData.GetNewVersionAndConfig_Str);
        Step();
    }

    private void OnServerConfigFailure(int error, string message)
    {
        Show(m_JsonData.GetNewVersionAndConfigFailure_Str);
        ShowConfirmBox(Fill(m_JsonData.GetNewVersionAndConfigFailure_BoxStr, error), Resume);
    }

    private void OnServerConfigIsForcedUpdate()
    {
        Show(m_JsonData.GetNewVersionAndConfigFailure_Str);
        // Both answers quit, so the player cannot continue with this package version.
        ShowMsgBox(m_JsonData.ConfigIsForcedUpdate_BoxStr, Quit, Quit);
    }

    private void OnSdkInfoAsk() => Step();

    private void OnClientInfoAsk()
    {
        Show(m_JsonData.CheckClientUpdateList_Str);
        Step();
    }

    private void OnServerInfoReplySuccess()
    {
        Show(m_JsonData.CheckConfig_Str, Configured);
        _gameVersion.TextValue = Fill(m_JsonData.CurrVersion_Str1, Update.packageVersion, Update.clientResVersion);
    }

    private void OnAnyInfoFailure(int error, string message)
    {
        Show(m_JsonData.GetVersionFailure_Str);
        ShowConfirmBox(Fill(m_JsonData.GetVersionFailure_BoxStr, error), Resume);
    }

    private void OnPlayUpdateListAskStart()
    {
        Report("Game_GetUpdate1st_Start");
        Show(Fill(m_JsonData.GetServerUpdateList_Str, 1));
        ShowNewVersion();
    }

    private void OnPlayUpdateListReplySuccess() => Show(Fill(m_JsonData.CheckServerUpdateList_Str, 1), Configured);

    private void OnPlayUpdateListReplyFailure(int error, string message) => OnListFailure(1, error);

    private void OnUpdateListAskStart()
    {
        Show(Fill(m_JsonData.CheckServerUpdateList_Str, 2));
        ShowNewVersion();
    }

    private void OnUpdateListReplySuccess() => Show(Fill(m_JsonData.CheckServerUpdateList_Str, 2), Configured);

    private void OnUpdateListReplyFailure(int error, string message) => OnListFailure(2, error);

    /// <summary>
    /// Serves both lists: the number 1 or 2 goes into the texts, the error code into the dialog and
    /// the report.
    /// </summary>
    private void OnListFailure(int list, int error)
    {
        Show(Fill(m_JsonData.CheckServerUpdateListFailure_Str, list));
        ShowConfirmBox(Fill(m_JsonData.CheckServerUpdateListFailure_BoxStr, list, error), ResumeAfter(error));
    }

    /// <summary>
    /// The product is a float before the division, so no fraction is lost: 50 of 200 gives 0.4 +
    /// 0.05 = 0.45.
    /// </summary>
    private void OnUpDateSizeProcess(int count, int countMax) =>
        _progress_value.FillAmount = Configured + 0.2f * count / countMax;

    private void OnCountSizeProcess(int count, int countMax) =>
        _progress_value.FillAmount = Parsed + 0.2f * count / countMax;

    private void OnFileVerifyStart() => Show(m_JsonData.FileVerify_Str, Compared);

    private void OnFileVerifyProcess(float process) => _progress_value.FillAmount = Compared + 0.2f * process;

    private void OnFileVerifySuccess() => Show(m_JsonData.FileVerifySuccess_Str, 1f);

    private void OnFileVerifyFailure(int error, string message)
    {
        Show(m_JsonData.FileVerifyFailure_Str);
        ShowConfirmBox(Fill(m_JsonData.FileVerifyFailure_BoxStr, error), ResumeAfter(error));
    }

    /// <summary>
    /// Ends the main step as a size of zero does, but without the check for free space.
    /// </summary>
    private void OnDownloadSizeFailure(int error, string message) => Update.OnUpdateMainEnd();

    private void OnFileExtractStart() => Show(m_JsonData.FileExtractStrat_Str);

    private void OnFileExtractProcess(int curSize, int totalSize)
    {
        Show(
            Fill(m_JsonData.FileExtracting_Str, curSize * 100f / totalSize, curSize, totalSize),
            AlmostDone * curSize / totalSize
        );
        _percent.TextValue = "";
    }

    private void OnFileExtractSuccess() => Show(m_JsonData.DownloadSuccess_Str, 1f);

    private void OnFileExtractFailure(int error, string message)
    {
        Show(m_JsonData.FileExtractFailure_Str);
        // Space counts as short below twice SizeToUnpack. Both messages use the same panel, so the
        // second is shown only if the first was not. In it, confirm quits and cancel tries the
        // extraction again.
        if (!TellFullDisk(2 * Update.SizeToUnpack, Update.OnUpdateFileExtractTryAgain))
            ShowMsgBox(Fill(m_JsonData.FileExtractFailure_BoxStr, error), Quit, Update.OnUpdateFileExtractTryAgain);
    }

    /// <summary>The start-up code handles this event first, and may already be preparing the game.</summary>
    private void OnUpdateFinish(int updateTimes, VQ_DownloadSkipReason reason)
    {
        // Preparation may already have emptied the bar and set its own text, which this would
        // overwrite.
        if (!isPreparing)
            Show(m_JsonData.DownloadSuccess_Str, 1f);
    }

    private void OnPrepareResourceStart()
    {
        isPreparing = true;
        Report("Game_LoadRes_Start");
        Show(m_JsonData.PrepareResourceing_Str, 0f);
    }

    private void OnPrepareResourceProcess(int count, int countMax)
    {
        _percent.TextValue = $"{count * 100f / countMax:0.00}%";
        // The cast avoids integer division, which would hold the bar at 0 until the last item.
        _progress_value.FillAmount = (float)count / countMax;
    }

    private void OnPrepareResourceFinish()
    {
        Report("Game_LoadRes_End");
        Show(m_JsonData.PrepareResourceFinish_Str, 1f);
    }
}
