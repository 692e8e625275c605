namespace Stage;

/// <summary>
/// Layers of one size that a shader reads through a <c>sampler2DArray</c>, such as the frames of a flip-book. They are
/// cut from a sheet in reading order, from the top left, and cannot change afterwards.
/// </summary>
public sealed class TextureArray : Texture
{
    public TextureArray(Texture2D sheet, int columns, int rows)
    {
        if (columns < 1 || rows < 1 || sheet.Width % columns != 0 || sheet.Height % rows != 0)
            throw new ArgumentException(
                $"{sheet.Width} x {sheet.Height} pixels are not {columns} x {rows} equal layers."
            );
        Width = sheet.Width / columns;
        Height = sheet.Height / rows;
        LayerCount = columns * rows;
        HasMipmaps = sheet.HasMipmaps;
        IsLinear = sheet.IsLinear;
        Pixels = new Color32[sheet.Raw.Length];
        for (int layer = 0; layer < LayerCount; layer++)
        {
            int corner = (rows - 1 - layer / columns) * Height * sheet.Width + layer % columns * Width;
            for (int y = 0; y < Height; y++)
                sheet.Raw.Slice(corner + y * sheet.Width, Width).CopyTo(Pixels.AsSpan((layer * Height + y) * Width));
        }
    }

    private TextureArray(TextureArray source)
    {
        (Width, Height, LayerCount) = (source.Width, source.Height, source.LayerCount);
        Pixels = source.Pixels;
    }

    public override int LayerCount { get; }

    [Authored]
    public bool HasMipmaps { get; private set; }

    /// <summary>True if the pixels are linear data, which sampling does not convert from sRGB.</summary>
    [Authored]
    public bool IsLinear { get; private set; }

    /// <summary>One layer after the other, each with its bottom row first.</summary>
    internal Color32[] Pixels { get; }

    internal override bool HoldsEncodedColors => !IsLinear;
    private protected override bool IsMipmapped => HasMipmaps;

    internal override TextureArray Copy() => CopyMembersTo(new TextureArray(this));

    internal override long MemoryBytes => base.MemoryBytes + LayerCount * SizeOfPixels(4);

    /// <summary>
    /// The bytes are the numbers of columns and rows, one byte each, and then the sheet's image file.
    /// </summary>
    [Assets.AssetLoader]
    private static TextureArray Load(string name, byte[] bytes)
    {
        if (bytes.Length < 2 || !Texture2D.TryDecode(bytes[2..], out Texture2D? sheet))
            throw new InvalidDataException("The sheet of layers cannot be read.");
        try
        {
            return new(sheet!, bytes[0], bytes[1]);
        }
        catch (ArgumentException error)
        {
            throw new InvalidDataException(error.Message);
        }
    }
}
