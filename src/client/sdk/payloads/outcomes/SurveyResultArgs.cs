namespace VQ.SDK;

public class SurveyResultArgs : SDKCodeArgs
{
    public SurveyResultArgs() { }

    public SurveyResultArgs(string? jsonStr)
        : base(jsonStr) { }
}
