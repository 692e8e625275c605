namespace VQ.UI;

public class VQ_UICircleView : ScriptComponent;
