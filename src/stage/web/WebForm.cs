using System.Globalization;
using System.Text;

namespace Stage.Web;

/// <summary>
/// The fields of a POST request. Text fields alone are URL-encoded; binary data makes the body multipart.
/// </summary>
public sealed class WebForm
{
    private readonly record struct Field(string Name, byte[] Data, string? FileName, string ContentType);

    private readonly List<Field> fields = [];
    private readonly string boundary = "form-" + Guid.NewGuid().ToString("N");
    private bool IsMultipart => fields.Exists(f => f.FileName is not null);

    public void AddField(string name, string value) =>
        fields.Add(new(name, Encoding.UTF8.GetBytes(value ?? ""), null, "text/plain; charset=utf-8"));

    public void AddField(string name, int value) => AddField(name, value.ToString(CultureInfo.InvariantCulture));

    public void AddBinaryData(string name, byte[] data, string? fileName = null, string? contentType = null) =>
        fields.Add(new(name, data, fileName ?? name + ".dat", contentType ?? "application/octet-stream"));

    public Dictionary<string, string> Headers =>
        new()
        {
            ["Content-Type"] = IsMultipart
                ? "multipart/form-data; boundary=" + boundary
                : "application/x-www-form-urlencoded",
        };

    public byte[] Data =>
        IsMultipart
            ? Multipart()
            : Encoding.ASCII.GetBytes(string.Join('&', fields.Select(f => Encode(f.Name) + "=" + Encode(f.Data))));

    private byte[] Multipart()
    {
        using MemoryStream body = new();
        foreach (Field field in fields)
        {
            string file = field.FileName is null ? "" : $"; filename=\"{Quote(field.FileName)}\"";
            body.Write(
                Encoding.UTF8.GetBytes(
                    $"--{boundary}\r\nContent-Disposition: form-data; name=\"{Quote(field.Name)}\"{file}\r\nContent-Type: {Quote(field.ContentType)}\r\n\r\n"
                )
            );
            body.Write(field.Data);
            body.Write("\r\n"u8);
        }
        body.Write(Encoding.UTF8.GetBytes($"--{boundary}--\r\n"));
        return body.ToArray();
    }

    private static string Quote(string text) => text.Replace("\"", "%22").Replace("\r", "%0D").Replace("\n", "%0A");

    private static string Encode(string text) => Uri.EscapeDataString(text);

    private static string Encode(byte[] data) => Encode(Encoding.UTF8.GetString(data));
}
