namespace VQ.SDK;

/// <summary>Forwards every operation to Java.</summary>
public sealed class ZRSDKOverSea_Android : ZRSDKOverSea_Platform
{
    private protected override JavaService Java => ZRSDKOverSea_AndroidNative.Java;
}
