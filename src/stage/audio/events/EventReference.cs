namespace StageAudio;

/// <summary>Names an event by its full path, whether or not its bank is loaded.</summary>
public struct EventReference(string path)
{
    public string Path = path;
}

/// <summary>A parameter's name and the value that an emitter gives it.</summary>
public struct ParameterReference(string name, float value)
{
    public string Name = name;
    public float Value = value;
}
