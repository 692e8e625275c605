namespace VQ.SDK;

internal static class ZRShare_AndroidNative
{
    public static readonly JavaService Java = new("com.zembrano.qmrt.ZRShare");
}
