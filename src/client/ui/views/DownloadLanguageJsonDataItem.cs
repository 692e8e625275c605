namespace VQ.Manager;

/// <summary>One language's texts for the start, by the names that its file uses. Names in "Str" are lines of the update window, in "BoxStr"
/// texts of its message boxes. A text that the file lacks is empty.</summary>
public sealed class DownloadLanguageJsonDataItem
{
    public string FixRes_BoxStr = "", CheckUpdate_Str = "", GetNewVersionAndConfig_Str = "", CurrVersion_Str = "", CurrVersion_Str1 = "";
    public string GetNewVersionAndConfigFailure_Str = "", GetNewVersionAndConfigFailure_BoxStr = "", ConfigIsForcedUpdate_BoxStr = "";
    public string CheckClientUpdateList_Str = "", CheckConfig_Str = "", GetVersionFailure_Str = "", GetVersionFailure_BoxStr = "";
    public string GetServerUpdateList_Str = "", CurrVersionToNewVersion_Str = "", CheckServerUpdateList_Str = "";
    public string CheckServerUpdateListFailure_Str = "", CheckServerUpdateListFailure_BoxStr = "";
    public string FileVerify_Str = "", FileVerifyFailure_Str = "", FileVerifyFailure_BoxStr = "", FileVerifySuccess_Str = "";
    public string StratDownloadTips_BoxStr = "", Downloading_Str = "", DownloadFailure_Str = "", DownloadFailure_Common_BoxStr = "";
    public string DownloadFailure_StopNotFoundDownFile_BoxStr = "", DownloadFailure_StopNoInternet_BoxStr = "", DownloadFailure_StopNotExists_BoxStr = "";
    public string DownloadFailure_StopNotEqualsMD5_BoxStr = "", DownloadFailure_StopNotChangeSize_BoxStr = "", DownloadFailure_StopNotEqualsSize_BoxStr = "";
    public string FileVerifying_Str = "", DownloadSuccess_Str = "";
    public string FileExtractStrat_Str = "", FileExtracting_Str = "", FileExtractFailure_Str = "", FileExtractFailure_BoxStr = "";
    public string WifiToCarrierTips_BoxStr = "", PrepareResourceing_Str = "", PrepareResourceFinish_Str = "";
    public string Tips_Title_Str = "", Tips_Confirm_Str = "", Tips_Cancel_Str = "", Tips_Retry_Str = "";
    public string Permission_Title = "", Permission_Desc0 = "", Permission_Desc1 = "", Permission_Cell0_Title = "", Permission_Cell0_Desc = "";
    public string Permission_Cell1_Title = "", Permission_Cell1_Desc = "", Permission_Cell2_Title = "", Permission_Cell2_Desc = "";
    public string QQGameTips_Str = "", SpaceInsuffcient_PC_Str = "", SpaceInsuffcient_Iphone_Str = "", Tips_ContinueDown_Str = "", Tips_QuitGame_Str = "";
}
