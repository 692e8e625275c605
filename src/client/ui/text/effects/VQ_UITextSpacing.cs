using Stage.Graphics;
using Stage.UI;

namespace VQ.UI;

/// <summary>
/// Adds letter spacing to a text while keeping its horizontal alignment. Only line feeds count as line breaks, so it
/// does not suit text that wraps.
/// </summary>
public class VQ_UITextSpacing : MeshEffect
{
    public enum HorizontalAligmentType
    {
        Left,
        Center,
        Right,
    }

    /// <summary>One line's range in the triangle stream, which has six vertices per character.</summary>
    public readonly struct Line(int start, int length)
    {
        public int StartVertexIndex => start;
        public int EndVertexIndex => start + VertexCount - 1;
        public int VertexCount => 6 * length;
    }

    private readonly List<UiVertex> stream = [];

    public float Spacing = 1f;

    public override void ModifyMesh(UiMesh mesh)
    {
        if (!IsActive() || mesh.IndexCount == 0)
            return;
        Text? text = GetComponent<Text>();
        if (text == null)
        {
            DebugLog.Error("Missing Text component!");
            return;
        }
        var alignment = (HorizontalAligmentType)((int)text.Alignment % 3);
        mesh.GetStream(stream);
        int start = 0;
        foreach (Range part in text.TextValue.AsSpan().Split('\n'))
        {
            int length = part.End.Value - part.Start.Value;
            Line line = new(start, length);
            Spread(mesh, line, alignment);
            start += line.VertexCount + 6; // the line feed has an empty quad
        }
    }

    private void Spread(UiMesh mesh, Line line, HorizontalAligmentType alignment)
    {
        // The position in the line that does not move: the first character, the middle, or the last character.
        float anchor = (line.VertexCount / 6 - 1) * (int)alignment / 2f;
        for (int i = line.StartVertexIndex; i <= line.EndVertexIndex && i < stream.Count; i++)
        {
            int character = (i - line.StartVertexIndex) / 6;
            mesh.Vertices[mesh.Indices[i]].Position.X = stream[i].Position.X + Spacing * (character - anchor);
        }
    }
}
