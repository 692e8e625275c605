namespace Phone;

/// <summary>
/// The customer service. It has no screens here, and sends only messages that are entered in the console.
/// </summary>
internal sealed class HelpSdk : JavaClass
{
    public HelpSdk()
        : base("com.zembrano.qmrt.ZRAIHelp")
    {
        SetsListener("ZRAIHelp_OnGame(SB)");
        RecordsOnly(
            "ZRAIHelp_OnInit()",
            "ZRAIHelpShowConversation()",
            "ZRAIHelpShowConversation(S)",
            "ZRAIHelpShowAllFAQSections()",
            "ZRAIHelpShowAllFAQSections(IS)",
            "ZRAIHelpShowFAQSection(S)",
            "ZRAIHelpShowFAQSection(SIS)",
            "ZRAIHelpShowSingleFAQ(S)",
            "ZRAIHelpShowSingleFAQ(SIS)",
            "ZRAIHelpShowOperation()",
            "ZRAIHelpShowOperation(ISS)",
            "ZRAIHelpResetUserInfo()",
            "ZRAIHelpUpdateUserInfo(S)",
            "ZRAIHelpUpdateSDKLanguage(S)",
            "ZRAIHelpSetUploadLogPath(S)",
            "ZRAIHelpSetNetworkCheckHostAddress(S)"
        );
    }
}
