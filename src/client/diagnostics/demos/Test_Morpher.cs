/// <summary>Marks the object of a morphing test. It does nothing.</summary>
public class Test_Morpher : ScriptComponent;
