namespace Stage;

/// <summary>An asset made of plain fields, described by its class.</summary>
public abstract class DataAsset : StageObject
{
    public static T Create<T>()
        where T : DataAsset, new() => new();

    public static DataAsset Create(Type type) =>
        type.IsAssignableTo(typeof(DataAsset)) && !type.IsAbstract
            ? (DataAsset)Activator.CreateInstance(type)!
            : throw new ArgumentException($"{type} is no data asset.");

    /// <summary>Creates a data asset by the class name that content uses.</summary>
    public static DataAsset Create(string className) =>
        Create(Content.ContentTypes.Find(className) ?? throw new ArgumentException($"There is no class {className}."));
}
