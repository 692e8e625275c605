namespace Stage.Web;

/// <summary>One request to an http, https, file or packaged address. Ends with an error text (empty: none), a status and a body.</summary>
public sealed class WebRequest : AsyncOperation, IDisposable
{
    public WebRequest(string address, string method = "GET") { Address = address; Method = method; }

    public string Address { get; }
    public string Method { get; }
    /// <summary>Real seconds; 0: no limit.</summary>
    public int Timeout { get; set; }
    public WebForm? Form { get; set; }
    public byte[]? Body { get; set; }

    /// <summary>Never empty for a failed transport or a status of 400 and above.</summary>
    public string Error { get; private set; } = "";
    public long ResponseCode { get; private set; }
    public byte[] Data { get; private set; } = [];
    public string Text => System.Text.Encoding.UTF8.GetString(Data);
    public string? GetResponseHeader(string name) => throw new NotImplementedException();
    public void SetRequestHeader(string name, string value) => throw new NotImplementedException();

    public static WebRequest Get(string address) => new(address);
    public static WebRequest Post(string address, WebForm form) => new(address, "POST") { Form = form };
    public static WebRequest Head(string address) => new(address, "HEAD");

    /// <summary>Begins; the answer arrives in a later frame at the earliest.</summary>
    public WebRequest Send() => throw new NotImplementedException();
    public void Abort() => throw new NotImplementedException();
    public void Dispose() { }
}

/// <summary>Named text fields and data to post.</summary>
public sealed class WebForm
{
    public void AddField(string name, string value) => throw new NotImplementedException();
    public void AddBinaryData(string name, byte[] data, string? fileName = null, string? contentType = null) => throw new NotImplementedException();
    public Dictionary<string, string> Headers => throw new NotImplementedException();
    public byte[] Data => throw new NotImplementedException();
}

/// <summary>An ICMP echo to an address. No right, no tool or no answer all count as "not done".</summary>
public sealed class Ping(string address)
{
    public string Address => address;
    public bool IsDone => throw new NotImplementedException();
    /// <summary>Milliseconds, or -1.</summary>
    public int Time => throw new NotImplementedException();
}
