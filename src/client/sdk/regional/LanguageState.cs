namespace VQ.SDK;

/// <summary>The languages of the regional edition.</summary>
public enum LanguageState
{
    zh = 0,
    vi = 1,
    en = 2,
}
