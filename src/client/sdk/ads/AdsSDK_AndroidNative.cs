namespace VQ.SDK;

/// <summary>The Java class of the advertisements.</summary>
internal static class AdsSDK_AndroidNative
{
    public static readonly JavaService Java = new("com.zembrano.qmrt.ZRAds");
}
