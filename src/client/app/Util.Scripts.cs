namespace AppFrame;

public partial class Util
{
    /// <summary>Calls the script function "module.func". None before the script host exists.</summary>
    public static object?[]? CallMethod(string module, string func, params object?[] args) => null;
}
