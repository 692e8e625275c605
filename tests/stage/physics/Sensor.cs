using Stage;

namespace Stage.Tests;

/// <summary>Writes down who enters and leaves the triggers of its object.</summary>
internal sealed class Sensor : ScriptComponent
{
    public readonly List<string> Seen = [];
    public int Stays;

    protected override void WhenTriggerStayed(Collider other) => Stays++;

    protected override void WhenTriggerEntered(Collider other) => Seen.Add($"+{other.Name}");

    protected override void WhenTriggerLeft(Collider other) => Seen.Add($"-{other.Name}");
}
