namespace VQ.UI;

public class VQ_UIListViewCenterChild : ScriptComponent;
