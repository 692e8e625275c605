namespace VQ.SDK;

public enum LanguageState { zh = 0, vi = 1, en = 2 }
