using Stage.Graphics;

namespace Stage;

/// <summary>Shader values for a single draw or renderer, which override the material's.</summary>
public sealed class PropertyBlock
{
    internal readonly ShaderValues Values = new();

    public bool IsEmpty => Values.Count == 0;

    public void Clear() => Values.Clear();

    public void SetFloat(int id, float value) => Values.Set(id, value);

    public void SetInt(int id, int value) => Values.Set(id, value);

    public void SetVector(int id, Vector4 value) => Values.Set(id, value);

    public void SetColor(int id, Color value) => Values.Set(id, value);

    public void SetMatrix(int id, Matrix4x4 value) => Values.Set(id, value);

    public void SetTexture(int id, Texture value) => Values.Set(id, value);

    public float GetFloat(int id) => Values.Vector(id).X;

    public Vector4 GetVector(int id) => Values.Vector(id);

    public Color GetColor(int id) => Values.Vector(id);

    public Matrix4x4 GetMatrix(int id) => Values.Matrix(id);

    public Texture? GetTexture(int id) => Values.Texture(id);

    public void SetFloat(string name, float value) => SetFloat(Shader.PropertyToId(name), value);

    public void SetVector(string name, Vector4 value) => SetVector(Shader.PropertyToId(name), value);

    public void SetColor(string name, Color value) => SetColor(Shader.PropertyToId(name), value);

    public void SetTexture(string name, Texture value) => SetTexture(Shader.PropertyToId(name), value);

    public float GetFloat(string name) => GetFloat(Shader.PropertyToId(name));

    public Vector4 GetVector(string name) => GetVector(Shader.PropertyToId(name));

    public Color GetColor(string name) => GetColor(Shader.PropertyToId(name));

    public Texture? GetTexture(string name) => GetTexture(Shader.PropertyToId(name));

    internal PropertyBlock Copy()
    {
        PropertyBlock copy = new();
        copy.CopyFrom(this);
        return copy;
    }

    internal void CopyFrom(PropertyBlock? source)
    {
        Values.Clear();
        if (source is not null)
            Values.CopyFrom(source.Values);
    }
}
