namespace VQ.SDK;

internal static class AdsSDK_AndroidNative
{
    public static readonly JavaService Java = new("com.zembrano.qmrt.ZRAds");
}
