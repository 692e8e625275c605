/// <summary>A plain singleton with one flag, which <see cref="Test_Bundle"/> sets and clears.</summary>
public class Test_Kill : VQ_Singleton<Test_Kill>
{
    public bool IsKill;
}
