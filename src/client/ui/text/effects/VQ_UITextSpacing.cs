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
        ReadOnlySpan<TextCharacter> characters = text.CachedTextGenerator.Characters;
        int start = 0;
        foreach (Range part in text.TextValue.AsSpan().Split('\n'))
        {
            int length = part.End.Value - part.Start.Value;
            Line line = new(start, length);
            Spread(mesh, line, characters[Math.Min(part.Start.Value, characters.Length)..], alignment);
            start += line.VertexCount + 6; // the line feed has an empty quad
        }
    }

    /// <param name="characters">The characters from the start of the line on.</param>
    private void Spread(
        UiMesh mesh,
        Line line,
        ReadOnlySpan<TextCharacter> characters,
        HorizontalAligmentType alignment
    )
    {
        int letters = 0;
        for (int i = 0; i < line.VertexCount / 6; i++)
            letters += IsLetter(characters, i) ? 1 : 0;
        // The first letter stays, or the middle, or the last letter.
        float shift = -Spacing * (letters - 1) * (int)alignment / 2f;
        for (int i = 0; i < line.VertexCount && line.StartVertexIndex + i < stream.Count; i++)
        {
            int vertex = line.StartVertexIndex + i;
            mesh.Vertices[mesh.Indices[vertex]].Position.X = stream[vertex].Position.X + shift;
            if (i % 6 == 5 && IsLetter(characters, i / 6))
                shift += Spacing;
        }
    }

    /// <summary>Tags are no letters, although they have quads.</summary>
    private static bool IsLetter(ReadOnlySpan<TextCharacter> characters, int index) =>
        index >= characters.Length || !characters[index].IsHidden;
}
