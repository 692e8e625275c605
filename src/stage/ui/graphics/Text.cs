namespace Stage.UI;

/// <summary>Shows text in its rectangle; without a font, nothing.</summary>
public class Text : TextGraphic;
