namespace VQ.Manager;

/// <summary>The texts that are needed before the scripts bring theirs.</summary>
public class VQ_LocalLanguageManager : VQ_Singleton<VQ_LocalLanguageManager>
{
    /// <summary>The action comes once, in a later frame, whatever was found.</summary>
    public void LoadLocalLanguageJson(Action? OnSucceed) =>
        VQ_BinaryConfig.GetInstance().LoadText("LanguageJson", Application.SystemLanguage + ".json", _ => OnSucceed?.Invoke(), _ => OnSucceed?.Invoke());
}
