/*
 * Tests how answers travel from the phone's Java side to the game's callbacks. AnswerWith scripts
 * what a Java method sends back, Awake connects the pay and logout callbacks to one list, and
 * stepping frames lets the main-thread queue deliver. The remaining tests send messages directly
 * or remove the publisher's SDK, in which case answers arrive without any frame being stepped.
 */
using Stage;
using VQ.Manager;
using VQ.SDK;

namespace Client.Tests;

public class AnswerTests : SdkTest
{
    private const string Listener = "S_ZRBaseSDKListener";

    private readonly List<string> heard = [];

    /// <summary>
    /// OnGameAwake goes first, before any request is made. Pay and logout share the list, so an
    /// unexpected logout answer would show up in it too.
    /// </summary>
    private void Awake()
    {
        Sdk.OnGameAwake();
        Sdk.OnSDKPayFinish = Sdk.OnSDKLogoutFinish = heard.Add;
    }

    [Fact]
    public void Answers_may_come_late_twice_malformed_misdirected_or_never()
    {
        AnswerWith(
            """
            {
              "QMRTSDK.PlatformPay": { "messages": [
                { "method": "OnSDKPayFinish", "text": { "n": 1 }, "delay": 100 },
                { "method": "OnSDKPayFinish", "text": "not json" },
                { "method": "NoSuchMethod" },
                { "to": "S_Nobody", "method": "OnSDKPayFinish" } ] },
              "QMRTSDK.PlatformLogout": { "messages": [] } // never answered
            }
            """
        );
        Awake();
        Sdk.Recharge("{}");
        Sdk.SDKLogOut();
        // The undelayed answer overtakes the one listed before it: four frames bring "not json",
        // and the delayed text comes within the next four.
        Frames(4);
        Assert.Equal(["not json"], heard);
        Frames(4);
        Assert.Equal(["not json", """{ "n": 1 }"""], heard);
        Assert.Equal(
            [
                "No component of S_ZRBaseSDKListener takes the message NoSuchMethod.",
                "No object S_Nobody for the message OnSDKPayFinish.",
            ],
            Log.Where(line => line.Kind != LogKind.Log).Select(line => line.Text)
        );
    }

    [Fact]
    public void Answers_of_other_threads_arrive_on_the_main_one_in_order_although_a_callback_fails()
    {
        Awake();
        // Texts are recorded on the main thread alone, so an answer delivered elsewhere would keep
        // the count below 1500. The text "a0" is added before the throw and therefore still
        // counts.
        Sdk.OnSDKPayFinish = text =>
        {
            if (Thread.CurrentThread == Host.MainThread)
                heard.Add(text);
            if (text == "a0")
                throw new InvalidOperationException("the script fails");
        };
        string[] Texts(char sender) => [.. Enumerable.Range(0, 500).Select(number => $"{sender}{number}")];
        foreach (char sender in "abc")
            new Thread(() =>
                Array.ForEach(Texts(sender), text => JavaBridge.SendMessage(Listener, "OnSDKPayFinish", text))
            ).Start();
        StepUntil(() => heard.Count == 1500);
        // Three senders may interleave freely; the order is checked within each sender's own 500
        // texts.
        Assert.All("abc", sender => Assert.Equal(Texts(sender), heard.Where(text => text[0] == sender)));
        Assert.Single(Log, line => line.Kind == LogKind.Exception);
    }

    [Fact]
    public void An_answer_to_a_question_early_in_a_frame_waits_for_the_next_frame()
    {
        Awake();
        // As with a click, the request is made before the main-thread queue runs in the same frame.
        Host.Queue.Post(Sdk.SDKLogOut);
        Frames(1);
        // Running the queue a second time in the same frame must not deliver the answer, which is
        // due one frame later.
        Host.Queue.Run();
        Assert.Empty(heard);
        Frames(1);
        Assert.Single(heard);
    }

    [Fact]
    public void An_answer_after_the_programs_end_is_dropped()
    {
        Awake();
        Host.Dispose();
        JavaBridge.SendMessage(Listener, "OnSDKPayFinish", "");
        Assert.Empty(heard);
    }

    [Fact]
    public void Classes_answer_to_the_name_they_were_told_last()
    {
        Awake();
        // A second object passes the new name, yet it decides where the Java class sends its
        // answer. No object is called Another, so the message ends in the log.
        new ZRAndroidSDK().Init("Another", "1");
        Frames(1);
        Assert.Contains(Log, line => line.Text == "No object Another for the message OnSDKInitFinish.");
    }

    /// <summary>
    /// The cases are an unclosed text, a null document, a method name in the wrong case, an unknown
    /// key, a return value of 1.5 for ZRAds.Init, and a message without a method.
    /// </summary>
    [Theory]
    [InlineData("{")]
    [InlineData("null")]
    [InlineData("""{ "QMRTSDK.PlatformLogIn": { "messages": [] } }""")]
    [InlineData("""{ "ZRAds.Init": { "return": 1 } }""")]
    [InlineData("""{ "ZRAds.Init": { "returns": 1.5 } }""")]
    [InlineData("""{ "ZRAds.Init": { "messages": [ { "text": "" } ] } }""")]
    public void An_answers_file_that_makes_no_sense_is_refused(string file) =>
        Assert.Throws<InvalidDataException>(() => AnswerWith(file));

    [Fact]
    public void A_turn_of_the_phone_reaches_whoever_lays_out_the_screen()
    {
        VQ_NativeManager screen = VQ_NativeManager.GetInstance();
        // The callback reads the orientation itself, so the new value has to be stored before the
        // callback runs.
        screen.SetChangeOrientationCB(() => heard.Add($"right: {screen.GetIsLandscapeRight()}"));
        SDKManagerCB.GetInstance().SDKChangeOrientationCB(true);
        SDKManagerCB.GetInstance().SDKChangeOrientationCB(false);
        Assert.Equal(["right: True", "right: False"], heard);
    }

    [Fact]
    public void Without_the_publishers_sdk_the_client_answers_inside_the_call()
    {
        Host.Device.HasPublisherSdk = false;
        Awake();
        Sdk.OnSDKLoginFinish = heard.Add;
        ZRBaseSDKListener.GetInstance().OnGetSdkInfoReplySuccess += servers => heard.Add("servers:" + servers);
        Sdk.SDKLogin();
        Sdk.GetUpdateCDNPath();
        Sdk.SDKLogOut();
        // No frame has been stepped, so these three answers came from inside the calls, in the
        // order of the calls.
        Assert.Contains("\"token\":\"tmvqhrz\"", heard[0]);
        Assert.Equal(["servers:", ""], heard[1..]);
        Assert.All(Phone.Journal, call => Assert.Contains("YkWallet", call.Class));
    }
}
