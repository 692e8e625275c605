using Stage.UI;

/// <summary>Writes the real time since start-up into a text each frame.</summary>
public class Test_UIText : ScriptComponent
{
    public Text? text;

    protected override void EachFrame() => text!.TextValue = $"{Time.SinceStart:G7}";
}
