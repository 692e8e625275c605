namespace Stage.UI;

/// <summary>Displays text in its rectangle. Draws nothing without a font.</summary>
public class Text : TextGraphic;
