/*
 * Static entry point to the customer service's screens and settings. Each method hands its
 * arguments unchanged to one shared platform object, which logs the operation and sends it to
 * Java. There is no separate start call: the first use of any method creates that object, and its
 * constructor registers the listener and initializes the Java side.
 */
namespace VQ.SDK;

/// <summary>The customer service's screens. Its responses go to <see cref="ZRSDKListener"/>.</summary>
public static partial class ZRAIHelpManager
{
    [PerHost]
    private static ZRAIHelp_Platform platform
    {
        // Creating ZRAIHelp_Android has side effects: it fetches ZRSDKListener, gives Java the
        // listener's name and log setting, and then calls ZRAIHelp_OnInit. All this happens before
        // the first operation is sent, and once for each object created.
        get => field ??= new ZRAIHelp_Android();
        set;
    }
    private static ZRAIHelp_Platform mPlatform => platform;

    public static void ZRAIHelpShowConversation() => mPlatform.ZRAIHelpShowConversation();

    public static void ZRAIHelpShowConversation(string? configjson) => mPlatform.ZRAIHelpShowConversation(configjson);

    public static void ZRAIHelpShowAllFAQSections() => mPlatform.ZRAIHelpShowAllFAQSections();

    /// <summary>
    /// The longer overloads use the same Java method name as the short ones and differ only in the
    /// arguments sent.
    /// </summary>
    public static void ZRAIHelpShowAllFAQSections(int showMoment, string? configjson) =>
        mPlatform.ZRAIHelpShowAllFAQSections(showMoment, configjson);

    public static void ZRAIHelpShowFAQSection(string? sectionId) => mPlatform.ZRAIHelpShowFAQSection(sectionId);

    public static void ZRAIHelpShowFAQSection(string? sectionId, int showMoment, string? configjson) =>
        mPlatform.ZRAIHelpShowFAQSection(sectionId, showMoment, configjson);

    public static void ZRAIHelpShowSingleFAQ(string? faqId) => mPlatform.ZRAIHelpShowSingleFAQ(faqId);

    public static void ZRAIHelpShowSingleFAQ(string? faqId, int showMoment, string? configjson) =>
        mPlatform.ZRAIHelpShowSingleFAQ(faqId, showMoment, configjson);

    public static void ZRAIHelpShowOperation() => mPlatform.ZRAIHelpShowOperation();

    public static void ZRAIHelpShowOperation(int selectIndex, string? title, string? configjson) =>
        mPlatform.ZRAIHelpShowOperation(selectIndex, title, configjson);

    public static void ZRAIHelpResetUserInfo() => mPlatform.ZRAIHelpResetUserInfo();

    public static void ZRAIHelpUpdateUserInfo(string? rolejson) => mPlatform.ZRAIHelpUpdateUserInfo(rolejson);

    /// <summary>
    /// Changes nothing in the service, as the platform object only logs the mode; as a first call
    /// it would still trigger the initialization.
    /// </summary>
    public static void ZRAIHelpSetSDKAppearanceMode(int mode) => mPlatform.ZRAIHelpSetSDKAppearanceMode(mode);

    public static void ZRAIHelpUpdateSDKLanguage(string? language) => mPlatform.ZRAIHelpUpdateSDKLanguage(language);

    public static void ZRAIHelpSetUploadLogPath(string? path) => mPlatform.ZRAIHelpSetUploadLogPath(path);

    public static void ZRAIHelpSetNetworkCheckHostAddress(string? netlog) =>
        mPlatform.ZRAIHelpSetNetworkCheckHostAddress(netlog);
}
