namespace VQ.Words;

/// <summary>Finds and masks forbidden words in what players write.</summary>
public class BadWordManager : VQ_SingletonSceneObject<BadWordManager>
{
    /// <summary>Loads the word list. Safe to call again.</summary>
    public void Init() { }
}
