using System.Collections;
using Stage;
using Stage.Web;
using VQ.IO;

namespace VQ.TCP;

// Small web requests with retries. Each ends in exactly one callback.
public partial class GameSocket
{
    private static int _HttpRetryTimes, _HttpRetryTime;

    private static int HttpRetryTimes => ReadSetting(ref _HttpRetryTimes, "@HttpRetryTimes");
    private static int HttpRetryTime => ReadSetting(ref _HttpRetryTime, "@HttpRetryTime");

    private static int ReadSetting(ref int value, string key)
    {
        VQ_Config config = VQ_Config.GetInstance();
        if (value == 0) _ = int.TryParse(config.GetValue(config.GetValue("Engine@NetworkModel") + key), out value);
        return value;
    }

    /// <param name="failure">Gets the error and the status.</param>
    /// <param name="timeout">Seconds for each try; 0 or less: the configured time.</param>
    public void HttpGet(string url, Action<string>? success, Action<string, string>? failure, int timeout, bool retry) =>
        StartRoutine(Request(() => WebRequest.Get(url), retry, timeout, success, failure));

    public void HttpPost(string url, Dictionary<string, string>? headers, string data, Action<string>? success, Action<string>? failure, int timeout)
    {
        WebForm form = new();
        form.AddField("data", data);
        HttpPostForm(url, headers, form, success, failure, timeout);
    }

    public void HttpPostForm(string url, Dictionary<string, string>? headers, WebForm form, Action<string>? success, Action<string>? failure, int timeout) =>
        StartRoutine(Request(() =>
        {
            WebRequest request = WebRequest.Post(url, form);
            foreach (var (name, value) in headers ?? []) request.SetRequestHeader(name, value);
            return request;
        }, true, timeout, success, (error, _) => failure?.Invoke(error)));

    private static IEnumerator Request(Func<WebRequest> make, bool retry, int timeout, Action<string>? success, Action<string, string>? failure)
    {
        for (int tries = 1; ; tries++)
        {
            using WebRequest request = make();
            request.Timeout = timeout > 0 ? timeout : HttpRetryTime;
            yield return request.Send();
            if (request.Error.Length == 0 && request.ResponseCode == 200)
            {
                success?.Invoke(request.Text);
                yield break;
            }
            if (!retry || tries >= HttpRetryTimes)
            {
                DebugLog.Error($"Code:{request.ResponseCode} {request.Address}");
                DebugLog.Error(request.Error);
                failure?.Invoke(request.Error, request.ResponseCode.ToString());
                yield break;
            }
            yield return new WaitForSeconds(HttpRetryTime);
        }
    }
}
