namespace VQ.UI;

/// <summary>One link in an <see cref="AdvancedText"/>. Instances are pooled.</summary>
public class HrefInfo
{
    /// <summary>The id from the markup, without its minus sign.</summary>
    public int Id;

    /// <summary>The index at which the name begins in the converted text.</summary>
    public int Index;

    /// <summary>The link's first vertex in the mesh, as of the last rebuild.</summary>
    public int StartIndex;

    /// <summary>One past the link's last vertex.</summary>
    public int EndIndex;

    /// <summary>The displayed part, which can contain rich-text tags.</summary>
    public string Name = "";
    public string HrefValue = "";

    /// <summary>One rectangle for each line that the link covers, in the text's local space.</summary>
    public readonly List<Rect> Boxes = [];
}
