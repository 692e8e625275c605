using Stage.UI;

namespace TimeLine;

/// <summary>A cut-scene's skip button. It only drops its listeners after use; the scripts do the skipping.</summary>
public class TimeLineButton : Button
{
    public new void OnClick(EButtonType type) => OnClickSkip();

    public void OnClickSkip() => base.OnClick.RemoveAllListeners();
}
