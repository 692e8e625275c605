/// <summary>Carries the IDs of a dungeon area for the scripts.</summary>
public class DungeonSettings : ScriptComponent
{
    public int[]? Id = new int[3];

    public void SetIds(int[]? id) => Id = id;

    public int[]? GetIds() => Id;
}
