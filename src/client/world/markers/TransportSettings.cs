/// <summary>Carries the ID of a transport point for the scripts.</summary>
public class TransportSettings : ScriptComponent
{
    public int ID;

    public void SetID(int id) => ID = id;
}
