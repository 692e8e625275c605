/// <summary>A sample class for trying out how bindings pass an enumeration.</summary>
public class TestEnum
{
    public void Test(Space space) { }
}
