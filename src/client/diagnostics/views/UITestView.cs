/// <summary>The view of the template "UITest". Override the hooks here to try its controls.</summary>
public class UITestView : BaseUITestView;
