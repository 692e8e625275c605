/*
 * Runs the game with the simulated phone in two ways: inside the test process through Host, and as
 * a child process started from the built player. The Lua script handed to the base class ties both
 * together: it prints the login answer, and on a notice jump it opens a web view with the received
 * text and then quits. The first test steps the host and reads the phone's journal directly. The
 * second works only through options, standard input and output, and the journal file left on disk.
 */
using System.Diagnostics;
using Phone;
using Player;

namespace Client.Tests;

/// <summary>Runs the real program with the simulated phone.</summary>
public class PhoneRunTests()
    : GameTest(
        (
            "scripts/Logic/GameMain.lua",
            """
            GameMain = { OnApplicationQuit = function() end, OnWantsToQuit = function() return false end }
            function GameMain.StartUp()
                local sdk = ZRBaseSDKManager.GetInstance()
                sdk.OnSDKLoginFinish = function(text) print('> login ' .. text) end
                sdk.OnNoticeJumpFinish = function(text)
                    sdk:OpenWebView(text)
                    AppFrame.Util.QuitApplication()
                end
                sdk:SDKLogin()
                print('> StartUp')
            end
            """
        )
    )
{
    [Fact]
    public void The_start_tells_every_sdk_where_to_answer_and_logs_the_builds_switches()
    {
        PhoneWorld phone = new();
        ClientProgram.Start(Host, phone);
        // The wait ends at the first journaled call, so the exact list below also demands that the
        // other four have been made by the time the condition is checked.
        StepUntil(() => phone.Journal.Length > 0);
        Assert.Equal(
            [
                "YkWalletEntryActivityTools.Instance()",
                "YkWalletEntryActivityTools.OnGameAwake(\"S_YkWalletSDKListener\")",
                "YkWalletEntryActivityTools.YkWalletGetAppUrl()",
                "QMRTSDK.OnGameAwake(\"S_ZRBaseSDKListener\")",
                "ZRAds.Init(\"S_AdsSDKListener\")",
            ],
            phone.Journal.Select(call => call.ToString())
        );
        // The flags match the calls above by position: the two wallet calls that follow Instance()
        // are the ones made on an object.
        Assert.Equal([true, false, false, true, true], phone.Journal.Select(call => call.IsStatic));

        // The log is read only after the host is disposed, when the program no longer writes to
        // it.
        Host.Dispose();
        Assert.Contains(
            "VQ_SDKManager: SDKMacro => \nNoSDK = False\nNoZRUnion = False\nNoBugly = True\nNoCDKey = False\nNoCloudVoice = False\nNoJPush = True\n",
            File.ReadAllText(Directory.GetFiles(Host.Options.Data + "/hostdata/Log")[0])
        );
    }

    [Fact]
    public async Task A_developer_scripts_the_answers_sends_a_message_by_hand_and_reads_the_journal()
    {
        string data = Path.Combine(Folder, "run");
        string answers = Path.Combine(Folder, "answers.json");
        string journal = Path.Combine(Folder, "journal");
        Configure(data, ini => ini);
        // This answer takes the place of the phone's usual login reply, so the script prints ">
        // login refused", the line the loop below waits for.
        File.WriteAllText(
            answers,
            """{ "QMRTSDK.PlatformLogin": { "messages": [ { "method": "OnSDKLoginFinish", "text": "refused", "delay": 50 } ] } }"""
        );
        string[] options =
        [
            "--content",
            Host.Options.Content,
            "--data",
            data,
            "--headless",
            "--log",
            "--answers",
            answers,
            "--journal",
            journal,
            "--console",
        ];
        using Process program = Process.Start(
            new ProcessStartInfo(Path.Combine(AppContext.BaseDirectory, "Player"), options)
            {
                RedirectStandardInput = true,
                RedirectStandardOutput = true,
            }
        )!;
        try
        {
            using CancellationTokenSource patience = new(60_000);
            // The loop ends when the child closes its output, which the script brings about by
            // quitting after the jump. If that never happens, the token cancels the read after 60
            // seconds and the test fails instead of hanging.
            while (await program.StandardOutput.ReadLineAsync(patience.Token) is { } line)
                if (line == "> login refused")
                    program.StandardInput.WriteLine("S_ZRBaseSDKListener OnNoticeJumpFinish to the  shop");
        }
        finally
        {
            // Needed when the read was cancelled or an assertion threw, because the child may then
            // still be running.
            program.Kill();
        }

        // The double space must survive: what follows the object and method names is one text, not
        // a list of words.
        Assert.Matches(
            """(?m)^\d+\tthread \d+\tstatic\tQMRTSDK\.OpenWebView\("to the  shop"\)$""",
            File.ReadAllText(journal)
        );
        // The journal must be readable and writable by its owner alone; Windows has no such mode
        // to ask for.
        if (!OperatingSystem.IsWindows())
            Assert.Equal(UnixFileMode.UserRead | UnixFileMode.UserWrite, File.GetUnixFileMode(journal));
    }
}
