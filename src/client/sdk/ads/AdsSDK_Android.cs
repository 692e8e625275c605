namespace VQ.SDK;

public sealed class AdsSDK_Android : AdsSDK_Platform
{
    private protected override JavaService Java => AdsSDK_AndroidNative.Java;
}
