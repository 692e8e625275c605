namespace VQ.SDK;

internal static class NativeAPI_AndroidNative
{
    public static readonly JavaService Java = new("com.zembrano.qmrt.NativeAPI");
}
