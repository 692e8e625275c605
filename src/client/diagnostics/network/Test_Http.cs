using System.Collections;
using System.Net;
using System.Net.Sockets;
using Stage.Web;
using VQ.Net.HTTP;
using WebRequest = Stage.Web.WebRequest;

/// <summary>
/// Tries each way in which the client reaches a web server, and logs the outcome. It sends a bug report when it starts.
/// </summary>
public class Test_Http : ScriptComponent
{
    private const float GiveUpSeconds = 3f;
    private const int AliveSeconds = 10;

    /// <summary>The address of the GET probes and of the TCP probe.</summary>
    public string url { get; set; } = "http://127.0.0.1:6688/0.6.6/Android/files.txt";
    public string BugReportServer { get; set; } = "http://127.0.0.1:6688";
    public string BuildServerUrl { get; set; } = "http://127.0.0.1/";

    /// <summary>The port that <see cref="IsDomainAlive"/> connects to, whatever the URL says.</summary>
    public int DomainPort { get; set; } = 80;

    public void TestBugreport() => StartRoutine(TestbugreportIE());

    public IEnumerator TestbugreportIE()
    {
        WebForm form = new();
        form.AddField("data", "111111111");
        using WebRequest request = WebRequest.Post(BugReportServer + "/bugreport.php", form);
        yield return request.Send();
        DebugLog.Error(request.Error.Length == 0 ? request.Text : request.Error + request.ResponseCode);
    }

    /// <summary>Shows how long <see cref="IsUrlAlive"/> blocks.</summary>
    public void TestTimeout()
    {
        DebugLog.Error($"{Time.SinceStart:G7}");
        DebugLog.Error(IsUrlAlive(BuildServerUrl, AliveSeconds));
        DebugLog.Error($"{Time.SinceStart:G7}");
    }

    /// <summary>Returns true if a HEAD request is answered with 200. Blocks for up to twice the time-out.</summary>
    public bool IsUrlAlive(string url, int timeoutSeconds) =>
        Try(() =>
        {
            Uri address = new(url);
            DebugLog.Error(address.Host);
            if (!IsDomainAlive(address.DnsSafeHost, timeoutSeconds))
                return false;
            using HttpClient http = new() { Timeout = TimeSpan.FromSeconds(timeoutSeconds) };
            using HttpRequestMessage request = new(HttpMethod.Head, address);
            using HttpResponseMessage response = http.Send(request);
            return response.EnsureSuccessStatusCode().StatusCode == HttpStatusCode.OK;
        });

    /// <summary>Returns true if the host accepts a connection. A failure is logged, but a time-out is not.</summary>
    public bool IsDomainAlive(string domain, int timeoutSeconds) =>
        Try(() =>
        {
            using TcpClient client = new();
            return client.ConnectAsync(domain, DomainPort).Wait(TimeSpan.FromSeconds(timeoutSeconds));
        });

    public IEnumerator TestWWW()
    {
        using WebRequest request = WebRequest.Get(url);
        yield return request.Send();
        LogOutcome(request);
    }

    /// <summary>
    /// Like <see cref="TestWWW"/>, but it logs each frame of waiting and gives up after three seconds.
    /// </summary>
    public IEnumerator TestWWW_Time()
    {
        using WebRequest request = WebRequest.Get(url).Send();
        float start = Time.Now;
        while (!request.IsDone)
        {
            if (Time.Now - start > GiveUpSeconds)
            {
                DebugLog.Error("超时");
                yield break;
            }
            DebugLog.Error("WS");
            yield return new WaitForEndOfFrame();
            DebugLog.Error("W");
        }
        yield return null;
        try
        {
            DebugLog.Error(request.GetResponseHeader("STATUS"));
            if (LogOutcome(request))
                DebugLog.Error(request.Text);
        }
        catch (Exception error)
        {
            DebugLog.Error("_E " + error);
        }
    }

    public void TestRequest() =>
        new Request(
            "GET",
            url,
            (request, response) => DebugLog.Error(response?.Text ?? request.Failure!.Message)
        ).Send();

    /// <summary>Opens a connection and closes it again without sending anything.</summary>
    public void TestTcpClient()
    {
        Uri address = new(url);
        TcpClient client = new();
        client.ConnectAsync(address.DnsSafeHost, address.Port).ContinueWith(_ => client.Dispose());
    }

    protected override void WhenStarted() => TestBugreport();

    /// <summary>Returns true if the request succeeded.</summary>
    private static bool LogOutcome(WebRequest request)
    {
        bool succeeded = request.Error.Length == 0;
        DebugLog.Error(succeeded ? "WWW 测试通过" : "WWW 测试失败 ");
        if (!succeeded)
            DebugLog.Error(request.Error);
        return succeeded;
    }

    private static bool Try(Func<bool> probe)
    {
        try
        {
            return probe();
        }
        catch (Exception error)
        {
            DebugLog.Error(error.GetBaseException().Message);
            return false;
        }
    }
}
