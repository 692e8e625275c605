namespace VQ.SDK;

/// <summary>Sends every operation on to Java.</summary>
public sealed class AdsSDK_Android : AdsSDK_Platform
{
    private protected override JavaService Java => AdsSDK_AndroidNative.Java;
}
