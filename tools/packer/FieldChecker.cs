using Stage;
using Stage.Content;

namespace Packer;

/// <summary>
/// Checks written fields against their class, and turns the texts that name objects and assets into references.
/// </summary>
internal sealed class FieldChecker(Func<string, Type, int, ObjectReference>? findObject = null) : IReferences
{
    public List<AssetUse> Uses { get; } = [];

    public void Check(Type type, ContentRecord fields)
    {
        AuthoredType described = AuthoredType.Of(type);
        foreach (var (name, value) in fields)
        {
            AuthoredMember member =
                described.Find(name) ?? throw new ContentException(described.ExplainMissing(name), value.Line);
            try
            {
                ValueReader.Read(value, member.Type, this);
            }
            catch (Exception error) // a record's own setter may refuse a value too
            {
                throw new ContentException(
                    $"{type.Name}.{name}: {error.Message}",
                    error is ContentException { Line: > 0 } told ? told.Line : value.Line
                );
            }
        }
    }

    public StageObject? Resolve(ContentValue value, Type type)
    {
        if (value.Data is AssetReference or ObjectReference)
            return null; // comes from a template that was checked
        if (value.Data is not string text)
            throw new ContentException($"A {type.Name} is named by a text.", value.Line);
        if (!text.StartsWith('#'))
        {
            value.Data = new AssetReference(text);
            Uses.Add(new AssetUse(text, type, value.Line));
        }
        else if (findObject is not null)
            value.Data = findObject(text[1..], type, value.Line);
        else
            throw new ContentException("An asset cannot refer to an object of a scene.", value.Line);
        return null;
    }
}
