using Stage;

namespace Scripts.Tests;

/// <summary>
/// Runs the scripts in operations/. Each is named after a platform class, calls operations of it that no other test
/// covers, and asserts what they do. OperationHelpers.lua has what they share; a frame is a fiftieth of a second.
/// "Server" is the address of a web server that returns what it is sent; below "/moved/", it redirects to the next
/// shorter path. The content is in operations/content/.
/// </summary>
public sealed class OperationTests() : ApiTest((640, 360), Content.Value)
{
    private static readonly Lazy<string> Content = new(() =>
        PackedContent.From(_ => { }, Repository.File("tests/scripts/operations/content"))
    );

    public static TheoryData<string> Classes =>
        [
            .. Directory
                .GetFiles(Repository.File("tests/scripts/operations"), "*.lua")
                .Select(file => Path.GetFileNameWithoutExtension(file))
                .Order(),
        ];

    [Theory, MemberData(nameof(Classes))]
    public void Operations_do_what_they_say(string name)
    {
        using LocalServer server = new(request =>
        {
            if (!request.Path.StartsWith("/moved/"))
                return (200, request.Body);
            request.Response.RedirectLocation = request.Path["/moved".Length..];
            return (307, "");
        });
        State.DoString($"Server = '{server.Address}'");
        foreach (string values in (string[])["Vectors", "Quaternion", "Color"])
            State.DoString(File.ReadAllText(Repository.File($"content/boot/scripts/{values}.lua")));
        State.DoString(File.ReadAllText(Repository.File("tests/scripts/OperationHelpers.lua")), "OperationHelpers");
        string script = File.ReadAllText(Repository.File($"tests/scripts/operations/{name}.lua"));
        State["DefaultFont"] = Font.Default;
        State.DoString($"function Test() {script}\nend", name);
        State.DoString(
            """
            local thread = coroutine.create(Test)
            function Continue()
                local ok, frames = coroutine.resume(thread)
                if not ok then error(debug.traceback(thread, tostring(frames)), 0) end
                return coroutine.status(thread) == "dead" and 0 or frames or 1
            end
            """
        );
        while (State.DoString<int>("return Continue()") is > 0 and var count)
            Frames(count);
    }
}
