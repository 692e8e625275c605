using System.Diagnostics;
using System.Text.RegularExpressions;

namespace Client.Tests;

/// <summary>The server and the script of docs/server.md, in the real program.</summary>
public sealed class ServerExampleTests : GameTest
{
    [Fact]
    public void The_documented_server_and_script_understand_each_other()
    {
        string[] folders = Environment.GetEnvironmentVariable("PATH")!.Split(':');
        Assert.SkipUnless(folders.Any(folder => File.Exists(folder + "/python3")), "needs Python");
        string page = File.ReadAllText(Repository.File("docs/server.md"));
        int port;
        using (TestServer free = new())
            port = free.Port;
        string Example(string language) =>
            Regex.Match(page, $"(?s)```{language}\n(.*?)```").Groups[1].Value.Replace("2111", $"{port}");

        using Process server = Process.Start("python3", ["-c", Example("python")]);
        try
        {
            StartGame();
            Lua.DoString(Example("lua") + "Network.Open()");
            StepUntil(() => IsLogged("Ida says hello"));
            Assert.True(IsLogged("Here are Ida"));
        }
        finally
        {
            server.Kill();
        }
    }
}
