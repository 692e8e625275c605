namespace VQ.SDK;

/// <summary>Sends every operation on to Java.</summary>
public sealed class ZRSDKOverSea_Android : ZRSDKOverSea_Platform
{
    private protected override JavaService Java => ZRSDKOverSea_AndroidNative.Java;
}
