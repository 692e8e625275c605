using System.Text.Json;
using Stage.Web;
using VQ.IO;
using VQ.TCP;
using Zav;

namespace VQ.SDK;

/// <summary>
/// Redeems gift codes at the publisher's exchange service. Its addresses and keys come from the section "CDKey" of the
/// configuration, which is read only after this component was made.
/// </summary>
public class CDKeySDKImpl : VQ_SingletonSceneObject<CDKeySDKImpl>
{
    private const string Path = "/Cdk/shiyong";
    private const string Failed = "请求礼包兑换失败";

    private bool m_IsChina = true;

    private static string m_ChinaUrl => Setting("ChinaHost").TrimEnd('/') + Path;
    private static string m_OverSeaUrl => Setting("OverSeaHost").TrimEnd('/') + Path;
    private static string m_ApiKey => Setting("ApiKey");
    private static string m_GameKey => Setting("GameKey");

    private static SDKManagerCB Hub => SDKManagerCB.GetInstance();

    public void SDKInit(bool isChina) => m_IsChina = isChina;

    /// <param name="json">
    /// A <see cref="CDKeyExchangeArgs"/>. A refusal or a failure is shown to the player, a success is not.
    /// </param>
    public void SDKExchange(string json)
    {
        string url = m_IsChina ? m_ChinaUrl : m_OverSeaUrl;
        SDKLogger.InfoName("url", url);
        CDKeyExchangeArgs request = new JD<CDKeyExchangeArgs>(json).Data;
        SDKLogger.InfoName("data", request.PostDataForLog());
        WebForm form = new();
        form.AddField("gameid", request.gameid);
        form.AddField("code", ZavEnDeCrypt.encrypt(request.GetPostData(), m_GameKey) ?? "");
        GameSocket.GetInstance().HttpPostForm(url, new() { ["apikey"] = m_ApiKey }, form, Answered, NotAnswered, 0);
    }

    private static string Setting(string key) => VQ_Config.GetInstance().GetValue("CDKey", key) ?? "";

    private void Answered(string text)
    {
        SDKLogger.Info(this, "SDKExchange => success = {0}", text);
        if (Read(text) is not { } result)
            Hub.SDKShowMsgCB(Failed);
        else if (!result.IsSuccess)
            Hub.SDKShowMsgCB(result);
    }

    private void NotAnswered(string error)
    {
        SDKLogger.Info(this, "SDKExchange => failure = {0}", error);
        Hub.SDKShowMsgCB(Failed);
    }

    /// <summary>Returns null for an empty or malformed response, which would otherwise parse as success.</summary>
    private CDKeyResultArgs? Read(string text)
    {
        try
        {
            return text.Length == 0 ? null : new JD<CDKeyResultArgs>(text).Data;
        }
        catch (JsonException error)
        {
            SDKLogger.Exc(this, error);
            return null;
        }
    }
}
