namespace VQ.Map;

/// <summary>Carries the ID of a map zone for the scripts.</summary>
public class VQ_Zone : ScriptComponent
{
    public int ZoneId;
}
