using Phone;
using Stage;
using Tests;

namespace Client.Tests;

/// <summary>A host with a phone behind the Java bridge. A file of answers makes the phone behave otherwise.</summary>
public abstract class SdkTest : HostTest
{
    protected readonly PhoneWorld Phone;

    protected SdkTest(string? answers = null)
    {
        string? file = answers is null ? null : Path.Combine(Folder, "answers.json");
        if (file is not null) File.WriteAllText(file, answers);
        JavaBridge.World = Phone = new PhoneWorld(file);
    }

    protected string[] Calls(int after = 0) => [.. Phone.Journal.Skip(after).Select(call => call.ToString())];

    public override void Dispose()
    {
        base.Dispose();
        JavaBridge.World = null;
    }
}
