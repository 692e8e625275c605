/*
 * Supplies the classes that the JSON in ContentTests fills, with Everything as the component and
 * the others as its nested records, choices and assets. Field names, types and defaults are part
 * of those tests: the JSON and the expected messages spell them out, and a default shows that a
 * field was left alone.
 */
namespace Stage.Tests;

// Classes for content to name, with every kind of authored field.

public enum Mood
{
    Calm,
    Angry,
}

[Serializable]
public sealed class Loot
{
    public string Item = "none";
    /// <summary>
    /// The sword in the Boss template gives no count and is expected to keep this 1.
    /// </summary>
    public int Count = 1;
    public Loot? Bonus;
    public SceneNode? Place;
}

[Serializable]
public abstract class Deed
{
    public float Time;
}

public sealed class Walk : Deed
{
    public SceneNode? Goal;
}

public sealed class Repeat : Deed
{
    public Deed? Body;
}

public struct Range
{
    public float From;
    public float To;
}

public sealed class Everything : ScriptComponent
{
    public bool Flag;
    public int Whole;
    public long Long;
    public byte Small;
    public float Number = 2.5f;
    public string? Text = "default";
    public Mood Mood;
    public Vector2 Flat;
    public Vector3 Space;
    public Quaternion Turn;
    public Color Tint;
    public Color32 Pixel;
    public Rect Box;
    /// <summary>
    /// The template gives only To, so From keeps its 1 and the range becomes 1 to 9.
    /// </summary>
    public Range Range = new() { From = 1, To = 2 };
    public AnimationCurve Curve = new();
    public Loot? Loot;
    public List<Loot> Loots = [];
    public int[] Numbers = [];
    public Mood[] Moods = [];
    public SceneObject? Target;
    public Everything? Friend;
    public SceneNode[] Nodes = [];
    public TextAsset? Script;
    public SceneObject? Other;
    public Table? Table;
    public Sprite? Icon;
    public Gradient Fade = new();
    public string[][] Grid = [];
    public float? Maybe;
    public List<Deed> Deeds = [];
    public Dictionary<string, int> Prices = [];
    public Events.StageEvent<bool> Switched = new();

    [Authored]
    private int hidden = 1;

    [NotAuthored]
    public int Untold = 7;

    public int Hidden => hidden;
    /// <summary>
    /// The initial value goes to the backing field without calling the setter, so SetterCalls
    /// counts only later assignments.
    /// </summary>
    public string Setter
    {
        get;
        set
        {
            field = value;
            SetterCalls++;
        }
    } = "";

    [NotAuthored]
    public int SetterCalls;
    public List<string> Heard = [];

    /// <summary>
    /// Notes what was in place when the hook ran: a missing friend or a wrong position would show
    /// in the text.
    /// </summary>
    protected override void WhenCreated() => Heard.Add($"created {Friend != null} {Node.Position.X}");
}

public sealed class Table : DataAsset
{
    public List<Loot> Rows = [];
    public Table? Next;
}
