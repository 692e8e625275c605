/// <summary>A sample record for trying out bindings.</summary>
public class TestAccount(int id, string name, int sex)
{
    public int id = id;
    public string name = name;
    public int sex = sex;
}
