using System.Text.Json;
using Stage.Web;
using VQ.IO;
using VQ.TCP;
using Zav;

namespace VQ.SDK;

/// <summary>Redeems gift codes at the publisher's exchange service. Its address and keys come from the section "CDKey" of the configuration.</summary>
public class CDKeySDKImpl : VQ_SingletonSceneObject<CDKeySDKImpl>
{
    private const string Path = "/Cdk/shiyong", Failed = "请求礼包兑换失败";

    private bool m_IsChina = true;

    private static string Setting(string key) => VQ_Config.GetInstance().GetValue("CDKey", key) ?? "";

    public void SDKInit(bool isChina) => m_IsChina = isChina;

    /// <param name="json">A <see cref="CDKeyExchangeArgs"/>. A refusal or a failure is shown to the player, a success is not.</param>
    public void SDKExchange(string json)
    {
        string url = Setting(m_IsChina ? "ChinaHost" : "OverSeaHost") + Path;
        SDKLogger.InfoName("url", url);
        CDKeyExchangeArgs request = new JD<CDKeyExchangeArgs>(json).Data;
        SDKLogger.InfoName("data", request.PostDataForLog());
        WebForm form = new();
        form.AddField("gameid", request.gameid);
        form.AddField("code", ZavEnDeCrypt.encrypt(request.GetPostData(), Setting("GameKey")) ?? "");
        GameSocket.GetInstance().HttpPostForm(url, new() { ["apikey"] = Setting("ApiKey") }, form, Answered, error =>
        {
            SDKLogger.Info(this, "SDKExchange => failure = {0}", error);
            SDKManagerCB.GetInstance().SDKShowMsgCB(Failed);
        }, 0);
    }

    private void Answered(string text)
    {
        SDKLogger.Info(this, "SDKExchange => success = {0}", Secrets.HideIn(text));
        try
        {
            CDKeyResultArgs result = new JD<CDKeyResultArgs>(text).Data;
            if (!result.IsSuccess) SDKManagerCB.GetInstance().SDKShowMsgCB(result);
        }
        catch (JsonException error)
        {
            SDKLogger.Exc(this, error);
            SDKManagerCB.GetInstance().SDKShowMsgCB(Failed);
        }
    }
}
