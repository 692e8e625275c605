namespace VQ.SDK;

/// <summary>Forwards every operation to Java.</summary>
public sealed class AdsSDK_Android : AdsSDK_Platform
{
    private protected override JavaService Java => AdsSDK_AndroidNative.Java;
}
