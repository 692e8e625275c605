using System.Reflection;
using Phone;
using Stage;
using VQ.Manager;
using VQ.SDK;

namespace Client.Tests;

public class BridgeTests : SdkTest
{
    /// <param name="prefix">Stands before an operation's name in Java.</param>
    /// <param name="departures">
    /// "Operation=JavaMethod" where the name differs; nothing after "=" if no Java method is called.
    /// </param>
    [Theory]
    [InlineData(
        typeof(ZRAndroidSDK),
        "",
        "Login=PlatformLogin LogOut=PlatformLogout SwitchAccount=PlatformSwitchAccount SetRoleInfo=PlatformRoleInfo "
            + "OpenAccountCenter=PlatformAccountCenter ExitGame=PlatformExitGame Pay= GetUserMac=SDKGetUserMac Share=ZRShare Recharge=PlatformPay"
    )]
    [InlineData(typeof(TaviAndroidSDK), "", "Login=OnLogin LogOut=OnLogout SwitchAccount=AboutCharactor Recharge=Pay")]
    [InlineData(typeof(ZRVoiceManager), "ZRVoice_", "")]
    [InlineData(typeof(ZRAIHelpManager), "", "ZRAIHelpSetSDKAppearanceMode=")]
    [InlineData(typeof(ZRSDKOverSeaManager), "", "On_Init=")]
    [InlineData(typeof(ZRShareManager), "ZRShare_", "")]
    [InlineData(typeof(NativeAPIManager), "NativeAPI_", "RestartGame=RestartGame")]
    [InlineData(typeof(YkWallet_Android), "", "")]
    public void Every_operation_finds_its_own_java_method_with_its_arguments_in_order(
        Type bridge,
        string prefix,
        string departures
    )
    {
        // "Pay=" splits into "Pay" and an empty text, which later stands for an operation without
        // a Java call.
        var names = departures
            .Split(' ', StringSplitOptions.RemoveEmptyEntries)
            .Select(pair => pair.Split('='))
            .ToDictionary(pair => pair[0], pair => pair[1]);
        // Static classes count as abstract in reflection and need no instance.
        object? instance = bridge.IsAbstract ? null : Activator.CreateInstance(bridge);
        foreach (
            MethodInfo operation in bridge.GetMethods(
                BindingFlags.Public | BindingFlags.Static | BindingFlags.Instance | BindingFlags.DeclaredOnly
            )
        )
        {
            // Arguments are the positions counted from 1 and converted to the parameter's type, so
            // a text and a number become "1" and 2. Swapped arguments are noticed that way, except
            // between two booleans, which both become true.
            object[] given =
            [
                .. operation
                    .GetParameters()
                    .Select(parameter => Convert.ChangeType(parameter.Position + 1, parameter.ParameterType)),
            ];
            int before = Phone.Journal.Length;
            operation.Invoke(instance, given);

            // Looks at what this operation added to the journal and takes the last entry. With
            // nothing added, the name compared is empty.
            JavaCall? last = Phone.Journal[before..].LastOrDefault();
            Assert.Equal(names.GetValueOrDefault(operation.Name, prefix + operation.Name), last?.Method ?? "");
            // The regional call drops its state argument, and the client reformats the MAC address.
            if (last is { Method: not ("AboutCharactor" or "NativeAPI_GetMac") })
                Assert.Equal(given, last.Arguments);
        }
    }

    [Fact]
    public void A_method_is_found_only_by_its_name_and_types()
    {
        Assert.Throws<JavaError>(() => JavaBridge.FindClass("no.Such"));
        using IJavaClass sdk = JavaBridge.FindClass("com.zembrano.qmrt.SDK.QMRTSDK");
        // Lookup is exact: a lower-case first letter, a text or a long in place of the declared
        // parameter, and a wrong return type each fail.
        Assert.Throws<JavaError>(() => sdk.CallStatic("platformLogin"));
        Assert.Throws<JavaError>(() => sdk.CallStatic("SendGameProcess", "3"));
        Assert.Throws<JavaError>(() => sdk.CallStatic("SendGameProcess", 3L));
        Assert.Throws<JavaError>(() => sdk.CallStatic<int>("GetCPU"));
    }

    [Fact]
    public void A_failing_java_call_is_an_error_of_that_call_alone_and_leaves_no_handle()
    {
        // An answer can be keyed by the short class name or by the full one with its package.
        AnswerWith(
            """
            {
              "Activity.SDKGetUserMac": { "error": "none" },
              "YkWalletEntryActivityTools.YkWalletLogin": { "error": "none" },
              "com.zembrano.qmrt.SDK.QMRTSDK.GetClientIP": { "returns": null }
            }
            """
        );
        Assert.Throws<JavaError>(YkWalletSDKManager.GetInstance().YkWalletLogin);
        Assert.Null(Sdk.GetClientIP());
        // Counted just before the failing call, so a handle that the call took and did not give
        // back would raise the number.
        int handles = Phone.LiveHandles;
        Assert.Throws<JavaError>(Sdk.GetUserMac);
        Assert.Equal(handles, Phone.LiveHandles);

        // The same operation fails while no phone is connected and works once it is back, so the
        // bridge must not remember the failure.
        JavaBridge.World = null;
        Assert.Throws<InvalidOperationException>(() => ZRVoiceManager.EnableMic(true));
        JavaBridge.World = Phone;
        ZRVoiceManager.EnableMic(true);
        Assert.Equal(true, Phone.VoiceSettings["Mic"]);
    }

    [Fact]
    public void Bridges_without_java_only_log_and_give_neutral_answers()
    {
        Assert.Equal(-1, new ZRVoice_Platform().GetMicLevel());
        NativeAPI_Platform device = new();
        Assert.Equal(
            ("""{"am":0,"tm":0,"th":0}""", "PC", ""),
            (device.GetMemoryInfo(), device.GetMac(), device.GetSystemVersion())
        );
        // Four calls leave three lines, because GetSystemVersion answers without logging.
        Assert.Equal(
            [
                "ZRVoice_Platform: GetMicLevel",
                "NativeAPI_Platform: GetMemoryInfo",
                "NativeAPI_Platform: GetMac => False",
            ],
            Log.Select(line => line.Text)
        );
        Assert.Empty(Phone.Journal);
    }

    [Fact]
    public void The_wallet_without_its_service_answers_as_the_phone_does()
    {
        YkWalletSDKManager wallet = YkWalletSDKManager.GetInstance();
        List<string> heard = [];
        // One list takes the four kinds of answer, so their order is compared along with their
        // texts.
        wallet.onYkWalletCheckBindSuccess =
            wallet.onYkWalletLoginSuccess =
            wallet.onYkWalletPaySuccess =
            wallet.onYkWalletCheckInstallAppResult =
                heard.Add;
        foreach (YkWalletBaseSDK service in new YkWalletBaseSDK[] { new YkWallet_Platform(), new YkWallet_Android() })
        {
            service.OnGameAwake("S_YkWalletSDKListener");
            service.YkWalletCheckBind();
            service.YkWalletLogin();
            service.YkWalletPay("p", "n", "t", "s");
            service.YkWalletCheckInstallApp();
        }
        // The platform service has answered its four calls by now, while the Android one needs a
        // frame. Its answers then follow from index 4 and must equal the first four.
        string[] atOnce = [.. heard];
        Frames(1);
        Assert.Equal(4, atOnce.Length);
        Assert.Equal(atOnce, heard[4..]);
    }

    /// <summary>
    /// Numbers are accepted as such or as text, with spaces and an exponent, and 7 is limited to 1.
    /// A message that yields no usable number leaves the volume as it was.
    /// </summary>
    [Theory]
    [InlineData("""{"volume":0.35}""", 0.35f)]
    [InlineData("""{"volume":" 1e-1 "}""", 0.1f)]
    [InlineData("""{"volume":7}""", 1f)]
    [InlineData("""{"volume":"NaN"}""", 0.5f)]
    [InlineData("""{"volume":null}""", 0.5f)]
    [InlineData("""{"volume":"\ud800"}""", 0.5f)]
    [InlineData("[0.2]", 0.5f)]
    [InlineData("", 0.5f)]
    [InlineData(null, 0.5f)]
    public void The_phones_volume_sets_music_and_effects(string? message, float expected)
    {
        VQ_SoundManager sounds = VQ_SoundManager.GetInstance();
        // Starting at 0.5, a value that no accepted message here produces, makes an ignored
        // message recognisable.
        sounds.BGMVolume = sounds.SFXVolume = 0.5f;
        JavaBridge.SendMessage(ZRSDKListener.GetInstance().Name, "ZRVolume_OnValueChanged", message);
        Frames(1);
        Assert.Equal((expected, expected), (sounds.BGMVolume, sounds.SFXVolume));
        Assert.DoesNotContain(Log, line => line.Kind != LogKind.Log);
    }
}
