namespace VQ.SDK;

/// <summary>The screens of the customer service. Its answers come to <see cref="ZRSDKListener"/>.</summary>
public static class ZRAIHelpManager
{
    private static readonly HostOwned<ZRAIHelp_Platform> platform = new(() => new ZRAIHelp_Android());
    private static ZRAIHelp_Platform mPlatform => platform.Value;

    public static void ZRAIHelpShowConversation() => mPlatform.ZRAIHelpShowConversation();
    public static void ZRAIHelpShowConversation(string? configjson) => mPlatform.ZRAIHelpShowConversation(configjson);
    public static void ZRAIHelpShowAllFAQSections() => mPlatform.ZRAIHelpShowAllFAQSections();
    public static void ZRAIHelpShowAllFAQSections(int showMoment, string? configjson) => mPlatform.ZRAIHelpShowAllFAQSections(showMoment, configjson);
    public static void ZRAIHelpShowFAQSection(string? sectionId) => mPlatform.ZRAIHelpShowFAQSection(sectionId);
    public static void ZRAIHelpShowFAQSection(string? sectionId, int showMoment, string? configjson) => mPlatform.ZRAIHelpShowFAQSection(sectionId, showMoment, configjson);
    public static void ZRAIHelpShowSingleFAQ(string? faqId) => mPlatform.ZRAIHelpShowSingleFAQ(faqId);
    public static void ZRAIHelpShowSingleFAQ(string? faqId, int showMoment, string? configjson) => mPlatform.ZRAIHelpShowSingleFAQ(faqId, showMoment, configjson);
    public static void ZRAIHelpShowOperation() => mPlatform.ZRAIHelpShowOperation();
    public static void ZRAIHelpShowOperation(int selectIndex, string? title, string? configjson) => mPlatform.ZRAIHelpShowOperation(selectIndex, title, configjson);
    public static void ZRAIHelpResetUserInfo() => mPlatform.ZRAIHelpResetUserInfo();
    public static void ZRAIHelpUpdateUserInfo(string? rolejson) => mPlatform.ZRAIHelpUpdateUserInfo(rolejson);
    public static void ZRAIHelpSetSDKAppearanceMode(int mode) => mPlatform.ZRAIHelpSetSDKAppearanceMode(mode);
    public static void ZRAIHelpUpdateSDKLanguage(string? language) => mPlatform.ZRAIHelpUpdateSDKLanguage(language);
    public static void ZRAIHelpSetUploadLogPath(string? path) => mPlatform.ZRAIHelpSetUploadLogPath(path);
    public static void ZRAIHelpSetNetworkCheckHostAddress(string? netlog) => mPlatform.ZRAIHelpSetNetworkCheckHostAddress(netlog);
}

public class ZRAIHelp_Platform : ServiceBridge
{
    public void ZRAIHelpShowConversation() => Run("ZRAIHelpShowConversation");
    public void ZRAIHelpShowConversation(string? configjson) => Run("ZRAIHelpShowConversation", configjson);
    public void ZRAIHelpShowAllFAQSections() => Run("ZRAIHelpShowAllFAQSections");

    public void ZRAIHelpShowAllFAQSections(int showMoment, string? configjson)
    {
        Log($"ZRAIHelpShowAllFAQSections => {showMoment} \n {configjson}");
        Send("ZRAIHelpShowAllFAQSections", showMoment, configjson);
    }

    public void ZRAIHelpShowFAQSection(string? sectionId) => Run("ZRAIHelpShowFAQSection", sectionId);
    public void ZRAIHelpShowFAQSection(string? sectionId, int showMoment, string? configjson) => RunInLines("ZRAIHelpShowFAQSection", sectionId, showMoment, configjson);

    public void ZRAIHelpShowSingleFAQ(string? faqId)
    {
        Log("ZRAIHelpShowSingleFAQ");
        Send("ZRAIHelpShowSingleFAQ", faqId);
    }

    public void ZRAIHelpShowSingleFAQ(string? faqId, int showMoment, string? configjson) => RunInLines("ZRAIHelpShowSingleFAQ", faqId, showMoment, configjson);
    public void ZRAIHelpShowOperation() => Run("ZRAIHelpShowOperation");
    public void ZRAIHelpShowOperation(int selectIndex, string? title, string? configjson) => RunInLines("ZRAIHelpShowOperation", selectIndex, title, configjson);
    public void ZRAIHelpResetUserInfo() => Run("ZRAIHelpResetUserInfo");
    public void ZRAIHelpUpdateUserInfo(string? rolejson) => Run("ZRAIHelpUpdateUserInfo", rolejson);
    /// <summary>Only logged: the service has no such method.</summary>
    public void ZRAIHelpSetSDKAppearanceMode(int mode) => Log($"ZRAIHelpSetSDKAppearanceMode => {mode}");
    public void ZRAIHelpUpdateSDKLanguage(string? language) => Run("ZRAIHelpUpdateSDKLanguage", language);
    public void ZRAIHelpSetUploadLogPath(string? path) => Run("ZRAIHelpSetUploadLogPath", path);
    public void ZRAIHelpSetNetworkCheckHostAddress(string? netlog) => Run("ZRAIHelpSetNetworkCheckHostAddress", netlog);

    private void RunInLines(string operation, object? first, object? second, object? third)
    {
        Log($"{operation} => {first} \n {second}\n {third}");
        Send(operation, first, second, third);
    }
}

public sealed class ZRAIHelp_Android : ZRAIHelp_Platform
{
    public ZRAIHelp_Android()
    {
        ZRSDKListener listener = ZRSDKListener.GetInstance();
        ZRAIHelp_AndroidNative.Java.Call("ZRAIHelp_OnGame", listener.Name, listener.EnableZRAIHelpLog);
        ZRAIHelp_AndroidNative.Java.Call("ZRAIHelp_OnInit");
    }

    private protected override JavaService Java => ZRAIHelp_AndroidNative.Java;
}

internal static class ZRAIHelp_AndroidNative
{
    public static readonly JavaService Java = new("com.zembrano.qmrt.ZRAIHelp");
}
