using Phone;
using Stage;

namespace Client.Tests;

/// <summary>A host with a phone behind the Java bridge, and no scripts.</summary>
public abstract class SdkTest : HostTest
{
    protected SdkTest() => JavaBridge.World = Phone = new PhoneWorld();

    protected PhoneWorld Phone { get; private set; }

    protected static ZRBaseSDKManager Sdk => ZRBaseSDKManager.GetInstance();

    /// <summary>Replaces the phone with one that uses this answers file. Existing bridges keep the old phone.</summary>
    protected void AnswerWith(string answers)
    {
        string file = Path.Combine(Folder, "answers.json");
        File.WriteAllText(file, answers);
        JavaBridge.World = Phone = new PhoneWorld(file);
    }

    protected string[] Calls(int after = 0) => [.. Phone.Journal.Skip(after).Select(call => call.ToString())];
}
