using Stage.UI;

/// <summary>Marks the side of the screen's cut-out.</summary>
public class VQ_HairWindow : ScriptComponent
{
    public SceneObject? Offset;
    public Image? LeftHair;
    public Image? RightHair;

    [Authored]
    private bool showHair;

    [Authored]
    private bool rightSide;

    [NotAuthored]
    public bool ShowHair
    {
        get => showHair;
        set
        {
            showHair = value;
            if (Offset != null)
                Offset.SetActive(value);
            if (value)
                RightSide = rightSide;
        }
    }

    /// <summary>Which side is marked. The images are updated only while the marker is visible.</summary>
    [NotAuthored]
    public bool RightSide
    {
        get => rightSide;
        set
        {
            rightSide = value;
            if (Offset == null || !Offset.ActiveSelf)
                return;
            if (LeftHair != null)
                LeftHair.Owner.SetActive(!value);
            if (RightHair != null)
                RightHair.Owner.SetActive(value);
        }
    }
}
