using Stage.Events;
using Stage.UI;

/// <summary>Turns a plain text into an underlined, clickable link.</summary>
public class LinkButton : ScriptComponent
{
    /// <summary>How far the underline's rectangle extends below the text's, in local units.</summary>
    private const float UnderlineDrop = 2f;

    public Text? linkText { get; private set; }

    protected override void WhenCreated() => linkText = GetComponent<Text>();

    /// <summary>Adds a child with a row of underscores and a button to the text. Each call adds another pair.</summary>
    public void CreateLink(Text? text, StageAction onClickBtn)
    {
        if (text == null)
            return;
        Text underline = Instantiate(text);
        underline.Name = "Underline";
        underline.RaycastTarget = false; // a copy of an earlier link's button would swallow the taps
        RectNode rect = underline.RectNode!;
        rect.SetParent(text.Node, false);
        rect.LocalScale = Vector3.One;
        rect.LocalRotation = Quaternion.Identity;
        rect.AnchorMin = Vector2.Zero;
        rect.AnchorMax = Vector2.One;
        rect.AnchoredPosition3D = Vector3.Zero;
        rect.OffsetMax = Vector2.Zero;
        rect.OffsetMin = new(0f, -UnderlineDrop);

        underline.TextValue = "_";
        float count = MathF.Round(text.PreferredWidth / underline.PreferredWidth);
        if (count > 1f && float.IsFinite(count))
            underline.TextValue = new string('_', (int)count);
        text.Owner.AddComponent<Button>().OnClick.AddListener(onClickBtn);
    }
}
