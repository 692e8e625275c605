namespace VQ.SDK;

/// <summary>The Java class of the advertisements.</summary>
internal static partial class AdsSDK_AndroidNative
{
    [PerHost]
    public static JavaService Java { get; private set; } = new("com.zembrano.qmrt.ZRAds");
}
