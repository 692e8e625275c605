namespace Phone;

/// <summary>
/// The wallet service, whose class hands out one object. The wallet is installed and bound, and pays for everything.
/// </summary>
internal sealed class WalletSdk : JavaClass
{
    private const string ClassName = "com.zembrano.qmrt.YkWalletEntryActivityTools";

    public WalletSdk()
        : base(ClassName) => HandsOut("Instance()O", new Wallet());

    private sealed class Wallet : JavaClass
    {
        private const string Code = "\"604281537\"";
        private const string Account =
            $"\"zandrovellBind\":true,\"accessToken\":{Code},\"openId\":{Code},\"tokenType\":{Code}";

        public Wallet()
            : base(ClassName)
        {
            SetsListener("OnGameAwake(S)");
            Answers(
                "YkWalletCheckBind()",
                "YkWalletCheckBindSuccess",
                $$"""{{{Account}},"walletAddress":{{Code}},"expire":"false"}"""
            );
            Answers("YkWalletLogin()", "YkWalletLoginSuccess", $$"""{{{Account}},"walletAddress":"ykwalletadress"}""");
            Answers("YkWalletPay(SSSS)", "YkWalletPaySuccess", $$"""{"transactionId":{{Code}},"customId":{{Code}}}""");
            Answers("YkWalletCheckInstallApp()", "YkWalletCheckInstallAppResult", """{"code":"1"}""");
            RecordsOnly("YkWalletGetAppUrl()", "OpenUrl()");
        }
    }
}
