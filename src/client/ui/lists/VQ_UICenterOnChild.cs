namespace VQ.UI;

public class VQ_UICenterOnChild : ScriptComponent;
