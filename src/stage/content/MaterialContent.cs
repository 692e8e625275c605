namespace Stage.Content;

/// <summary>
/// Materials name their shader and, with a leading "_", the values for it: a number, a list, a colour like "#ff8800",
/// the path of a texture, or an array.
/// </summary>
public static class MaterialContent
{
    public const string ShaderField = "Shader";

    public static SceneMaterial Make(ContentRecord fields, IReferences references)
    {
        ContentValue shader = fields.Find(ShaderField) ?? throw new ContentException("A material needs a Shader.");
        StageObject? found = references.Resolve(shader, typeof(Shader));
        SceneMaterial material = new(
            found != null ? (Shader)found : throw new ContentException("The material's shader is missing.")
        );
        foreach (var (name, value) in fields)
            if (name.StartsWith('_'))
                Set(material, name, ReadValue(value, references));
            else if (name != ShaderField)
                AuthoredType.Of(typeof(SceneMaterial)).Set(material, name, value, references);
        return material;
    }

    private static void Set(SceneMaterial material, string name, object? value)
    {
        switch (value)
        {
            case float number:
                material.SetFloat(name, number);
                break;
            case Color color:
                material.SetColor(name, color);
                break;
            case Vector4 vector:
                material.SetVector(name, vector);
                break;
            case float[] numbers:
                material.SetFloatArray(name, numbers);
                break;
            case Vector4[] vectors:
                material.SetVectorArray(name, vectors);
                break;
            case Color[] colors:
                material.SetColorArray(name, colors);
                break;
            default:
                material.SetTexture(name, value as Texture);
                break;
        }
    }

    /// <summary>
    /// Reads a float, colour, vector or texture, depending on how the value is written, or an array: a list of vectors or
    /// colours, or of more than four numbers.
    /// </summary>
    public static object? ReadValue(ContentValue value, IReferences references) =>
        value.Data switch
        {
            null => null,
            bool on => on ? 1f : 0f,
            string text when text.StartsWith('#') => ValueReader.Read(value, typeof(Color), references),
            string or AssetReference => references.Resolve(value, typeof(Texture)),
            ContentValue[] list => ValueReader.Read(
                value,
                list is [{ Data: ContentValue[] }, ..] ? typeof(Vector4[])
                    : list is [{ Data: string }, ..] ? typeof(Color[])
                    : list.Length > 4 ? typeof(float[])
                    : typeof(Vector4),
                references
            ),
            _ => ValueReader.Read(value, typeof(float), references),
        };
}
