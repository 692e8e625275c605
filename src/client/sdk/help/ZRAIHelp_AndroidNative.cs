namespace VQ.SDK;

internal static class ZRAIHelp_AndroidNative
{
    public static readonly JavaService Java = new("com.zembrano.qmrt.ZRAIHelp");
}
