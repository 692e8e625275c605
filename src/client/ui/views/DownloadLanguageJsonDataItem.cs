namespace VQ.Manager;

/// <summary>
/// The start-up texts of one language, named as in its JSON file. Names ending in "Str" are for the update window and
/// "BoxStr" for its message boxes. Missing texts are empty.
/// </summary>
public sealed class DownloadLanguageJsonDataItem
{
    public string FixRes_BoxStr = "";
    public string CheckUpdate_Str = "";
    public string GetNewVersionAndConfig_Str = "";
    public string CurrVersion_Str = "";
    public string CurrVersion_Str1 = "";
    public string GetNewVersionAndConfigFailure_Str = "";
    public string GetNewVersionAndConfigFailure_BoxStr = "";
    public string ConfigIsForcedUpdate_BoxStr = "";
    public string CheckClientUpdateList_Str = "";
    public string CheckConfig_Str = "";
    public string GetVersionFailure_Str = "";
    public string GetVersionFailure_BoxStr = "";
    public string GetServerUpdateList_Str = "";
    public string CurrVersionToNewVersion_Str = "";
    public string CheckServerUpdateList_Str = "";
    public string CheckServerUpdateListFailure_Str = "";
    public string CheckServerUpdateListFailure_BoxStr = "";
    public string FileVerify_Str = "";
    public string FileVerifyFailure_Str = "";
    public string FileVerifyFailure_BoxStr = "";
    public string FileVerifySuccess_Str = "";
    public string StratDownloadTips_BoxStr = "";
    public string Downloading_Str = "";
    public string DownloadFailure_Str = "";
    public string DownloadFailure_Common_BoxStr = "";
    public string DownloadFailure_StopNotFoundDownFile_BoxStr = "";
    public string DownloadFailure_StopNoInternet_BoxStr = "";
    public string DownloadFailure_StopNotExists_BoxStr = "";
    public string DownloadFailure_StopNotEqualsMD5_BoxStr = "";
    public string DownloadFailure_StopNotChangeSize_BoxStr = "";
    public string DownloadFailure_StopNotEqualsSize_BoxStr = "";
    public string FileVerifying_Str = "";
    public string DownloadSuccess_Str = "";
    public string FileExtractStrat_Str = "";
    public string FileExtracting_Str = "";
    public string FileExtractFailure_Str = "";
    public string FileExtractFailure_BoxStr = "";
    public string WifiToCarrierTips_BoxStr = "";
    public string PrepareResourceing_Str = "";
    public string PrepareResourceFinish_Str = "";
    public string Tips_Title_Str = "";
    public string Tips_Confirm_Str = "";
    public string Tips_Cancel_Str = "";
    public string Tips_Retry_Str = "";
    public string Permission_Title = "";
    public string Permission_Desc0 = "";
    public string Permission_Desc1 = "";
    public string Permission_Cell0_Title = "";
    public string Permission_Cell0_Desc = "";
    public string Permission_Cell1_Title = "";
    public string Permission_Cell1_Desc = "";
    public string Permission_Cell2_Title = "";
    public string Permission_Cell2_Desc = "";
    public string QQGameTips_Str = "";
    public string SpaceInsuffcient_PC_Str = "";
    public string SpaceInsuffcient_Iphone_Str = "";
    public string Tips_ContinueDown_Str = "";
    public string Tips_QuitGame_Str = "";
}
