/*
 * Turns each customer service operation into a log line and a call to the Java method of the same
 * name. Most operations use Run; those with several values or a log line of their own pair Log
 * with Send, directly or through RunInLines. ZRAIHelp_Android derives from this class and supplies
 * the Java class through its Java property. The operation strings and the order of arguments must
 * therefore match the Java methods.
 */
namespace VQ.SDK;

/// <summary>The customer service operations. This base class logs each and returns default values.</summary>
public class ZRAIHelp_Platform : ServiceBridge
{
    public void ZRAIHelpShowConversation() => Run("ZRAIHelpShowConversation");

    public void ZRAIHelpShowConversation(string? configjson) => Run("ZRAIHelpShowConversation", configjson);

    public void ZRAIHelpShowAllFAQSections() => Run("ZRAIHelpShowAllFAQSections");

    public void ZRAIHelpShowAllFAQSections(int showMoment, string? configjson)
    {
        // Written out because RunInLines takes exactly three values and would send Java a third
        // argument here.
        Log($"ZRAIHelpShowAllFAQSections => {showMoment} \n {configjson}");
        Send("ZRAIHelpShowAllFAQSections", showMoment, configjson);
    }

    public void ZRAIHelpShowFAQSection(string? sectionId) => Run("ZRAIHelpShowFAQSection", sectionId);

    public void ZRAIHelpShowFAQSection(string? sectionId, int showMoment, string? configjson) =>
        RunInLines("ZRAIHelpShowFAQSection", sectionId, showMoment, configjson);

    public void ZRAIHelpShowSingleFAQ(string? faqId)
    {
        // The log line holds just the operation's name; the id goes only to Java.
        Log("ZRAIHelpShowSingleFAQ");
        Send("ZRAIHelpShowSingleFAQ", faqId);
    }

    public void ZRAIHelpShowSingleFAQ(string? faqId, int showMoment, string? configjson) =>
        RunInLines("ZRAIHelpShowSingleFAQ", faqId, showMoment, configjson);

    public void ZRAIHelpShowOperation() => Run("ZRAIHelpShowOperation");

    /// <summary>
    /// The index comes first here, whereas the FAQ overloads put the id first and showMoment
    /// second. RunInLines takes plain objects, so the compiler would not notice swapped arguments.
    /// </summary>
    public void ZRAIHelpShowOperation(int selectIndex, string? title, string? configjson) =>
        RunInLines("ZRAIHelpShowOperation", selectIndex, title, configjson);

    public void ZRAIHelpResetUserInfo() => Run("ZRAIHelpResetUserInfo");

    public void ZRAIHelpUpdateUserInfo(string? rolejson) => Run("ZRAIHelpUpdateUserInfo", rolejson);

    /// <summary>Only logged: the service has no such method.</summary>
    public void ZRAIHelpSetSDKAppearanceMode(int mode) => Log($"ZRAIHelpSetSDKAppearanceMode => {mode}");

    public void ZRAIHelpUpdateSDKLanguage(string? language) => Run("ZRAIHelpUpdateSDKLanguage", language);

    public void ZRAIHelpSetUploadLogPath(string? path) => Run("ZRAIHelpSetUploadLogPath", path);

    public void ZRAIHelpSetNetworkCheckHostAddress(string? netlog) => Run("ZRAIHelpSetNetworkCheckHostAddress", netlog);

    private void RunInLines(string operation, object? first, object? second, object? third)
    {
        // Puts each value on its own line, as a configuration can be long. Null prints as nothing:
        // index 2, a null title and "{}" give "ZRAIHelpShowOperation => 2", a blank line and "{}".
        Log($"{operation} => {first} \n {second}\n {third}");
        // Sends the values themselves and not their logged text, so a null stays null.
        Send(operation, first, second, third);
    }
}
