namespace Phone;

/// <summary>The customer service. It has no screens here, and answers only by hand.</summary>
internal sealed class HelpSdk : JavaClass
{
    public HelpSdk()
        : base("com.zembrano.qmrt.ZRAIHelp")
    {
        LearnsListener("ZRAIHelp_OnGame(SB)");
        Notes(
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
