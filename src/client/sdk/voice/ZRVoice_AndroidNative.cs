namespace VQ.SDK;

internal static class ZRVoice_AndroidNative
{
    public static readonly JavaService Java = new("com.zembrano.qmrt.ZRSDK");
}
