using System.Collections;
using Stage.Web;

namespace VQ.TCP;

// Small web requests with retries. Each is tried once at least, and ends in exactly one callback.
public partial class GameSocket
{
    [PerHost]
    private static int _HttpRetryTimes;

    [PerHost]
    private static int _HttpRetryTime;

    private static int HttpRetryTimes => ReadSetting(ref _HttpRetryTimes, "HttpRetryTimes");

    /// <summary>The seconds between two attempts, which are also the default time-out of each attempt.</summary>
    private static int HttpRetryTime => ReadSetting(ref _HttpRetryTime, "HttpRetryTime");

    /// <param name="failure">Gets the error and the status.</param>
    /// <param name="timeout">Seconds for each try; 0 or less: the configured time.</param>
    public void HttpGet(
        string url,
        Action<string>? success,
        Action<string, string>? failure,
        int timeout,
        bool retry
    ) => StartRoutine(Request(() => WebRequest.Get(url), retry, TimeoutOr(timeout), 0, success, failure));

    /// <summary>Fetches a document that may be large: a try goes on while data arrives.</summary>
    /// <param name="idleTimeout">Seconds without data; 0 or less: the configured time.</param>
    /// <param name="timeout">Seconds for a whole try, or 0 for no limit.</param>
    internal void HttpGetDocument(
        string url,
        Action<string>? success,
        Action<string, string>? failure,
        int idleTimeout,
        bool retry,
        int timeout = 0
    ) => StartRoutine(Request(() => WebRequest.Get(url), retry, timeout, TimeoutOr(idleTimeout), success, failure));

    /// <summary>Posts a form whose only field is "data".</summary>
    public void HttpPost(
        string url,
        Dictionary<string, string>? headers,
        string data,
        Action<string>? success,
        Action<string>? failure,
        int timeout
    ) => HttpPostForm(url, headers, DataForm(data), success, failure, timeout);

    public void HttpPostForm(
        string url,
        Dictionary<string, string>? headers,
        WebForm form,
        Action<string>? success,
        Action<string>? failure,
        int timeout
    ) =>
        StartRoutine(
            Request(
                () => Post(url, headers, form),
                true,
                TimeoutOr(timeout),
                0,
                success,
                (error, _) => failure?.Invoke(error)
            )
        );

    private static int TimeoutOr(int seconds) => seconds > 0 ? seconds : HttpRetryTime;

    private static int ReadSetting(ref int value, string key)
    {
        if (value == 0 && int.TryParse(NetworkSetting(key), out int configured))
            value = configured;
        return value;
    }

    private static WebForm DataForm(string data)
    {
        WebForm form = new();
        form.AddField("data", data);
        return form;
    }

    private static WebRequest Post(string url, Dictionary<string, string>? headers, WebForm form)
    {
        WebRequest request = WebRequest.Post(url, form);
        foreach (var (name, value) in headers ?? [])
            request.SetRequestHeader(name, value);
        return request;
    }

    private static IEnumerator Request(
        Func<WebRequest> make,
        bool retry,
        int timeout,
        int idleTimeout,
        Action<string>? success,
        Action<string, string>? failure
    )
    {
        for (int tries = 1; ; tries++)
        {
            using (WebRequest? request = Make(make, failure))
            {
                if (request is null)
                    yield break;
                (request.Timeout, request.IdleTimeout) = (timeout, idleTimeout);
                yield return request.Send();
                if (request.Error.Length == 0 && request.ResponseCode == 200)
                {
                    success?.Invoke(request.Text);
                    yield break;
                }
                if (!retry || tries >= HttpRetryTimes)
                {
                    DebugLog.Error($"Code:{request.ResponseCode} {LoggedAddress.Of(request.Address)}");
                    DebugLog.Error(request.Error);
                    failure?.Invoke(request.Error, request.ResponseCode.ToString());
                    yield break;
                }
            }
            yield return new WaitForRealSeconds(HttpRetryTime); // a paused game still gets its answer
        }
    }

    /// <summary>
    /// Returns null and calls the failure callback if the request is invalid, for example with a line break in a
    /// header.
    /// </summary>
    private static WebRequest? Make(Func<WebRequest> make, Action<string, string>? failure)
    {
        try
        {
            return make();
        }
        catch (ArgumentException error)
        {
            DebugLog.Error(error.Message);
            failure?.Invoke(error.Message, "0");
            return null;
        }
    }
}
