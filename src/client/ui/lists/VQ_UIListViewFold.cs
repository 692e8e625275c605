namespace VQ.UI;

public class VQ_UIListViewFold : ScriptComponent;
