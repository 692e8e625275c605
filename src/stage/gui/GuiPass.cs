/*
 * Runs the GUI hooks once per frame and turns what they draw into one canvas of vertices, indices
 * and batches. Run resets the pass, calls the hooks, and then hands the geometry to the drawing.
 * During the hooks, Gui and GuiLayout call back into this object for IDs, input, fills and text.
 * Controls use coordinates that grow downwards from the upper left, while the mouse position and
 * the vertices grow upwards, so Y is flipped on the way in and out. Only the pressed control, the
 * keyboard control and the noted buttons outlast a pass.
 */
using Stage.Graphics;

namespace Stage;

/// <summary>
/// Collects the triangles of one frame's immediate-mode controls, and tracks which control is pressed.
/// </summary>
internal sealed class GuiPass
{
    private readonly UiDrawing drawing = new() { SortingLayer = int.MaxValue, SortingOrder = int.MaxValue };
    private readonly TextGenerator text = new();
    private readonly List<UiVertex> vertices = [];
    private readonly List<int> indices = [];
    /// <summary>
    /// Kept after the pass so that TryFindButton can search it until the next Run.
    /// </summary>
    private readonly List<(string Caption, Vector2 Centre)> buttons = [];
    private int controls;

    /// <summary>
    /// Begin resets the tint, matrix and enabled flag, so changes made in one pass do not carry
    /// over to the next.
    /// </summary>
    public Color Tint;
    public Matrix4x4 Matrix;
    public bool Enabled;

    /// <summary>The ID of the control that is being pressed, or 0.</summary>
    public int Hot;
    public int Keyboard;

    /// <summary>Calls every component's GUI hook. It costs nothing if no component has one.</summary>
    public void Run(StageHost host)
    {
        buttons.Clear();
        List<UiDrawing> shown = host.Graphics.Canvases;
        // Without hooks the canvas is withdrawn, so that the last frame's controls do not stay on
        // screen.
        if (!host.Frame.HasGuiPass)
        {
            shown.Remove(drawing);
            return;
        }
        vertices.Clear();
        indices.Clear();
        drawing.Batches.Clear();
        Begin();
        host.Frame.RunGuiPass();
        // Cleared only after the hooks have run, because Press needs the pressed ID in the frame
        // of the release to recognise a click.
        if (!Input.GetMouseButton(0))
            Hot = 0;
        // The lists are copied into new arrays, since they are cleared and refilled in the next
        // pass.
        drawing.Vertices = [.. vertices];
        drawing.VertexCount = vertices.Count;
        drawing.Indices = [.. indices];
        drawing.IndexCount = indices.Count;
        drawing.Changed();
        if (!shown.Contains(drawing))
            shown.Add(drawing);
    }

    private void Begin()
    {
        controls = 0;
        Tint = Color.White;
        Matrix = Matrix4x4.Identity;
        Enabled = true;
        GuiLayout.Begin();
    }

    /// <summary>
    /// Counts from 1, because 0 means that no control is pressed. IDs follow call order, so a press
    /// is tracked across frames only while the same controls come before it.
    /// </summary>
    public int NextControl() => ++controls;

    /// <summary>
    /// The centre is transformed now, since the matrix may change before the pass ends.
    /// </summary>
    public void NoteButton(string caption, Rect place) => buttons.Add((caption, Matrix.MultiplyPoint3x4(place.Center)));

    /// <summary>
    /// Finds the screen position of a button of the last pass: the one with this caption, or else the first whose
    /// caption begins with it.
    /// </summary>
    public bool TryFindButton(string caption, out Vector2 at)
    {
        int index = buttons.FindIndex(button => button.Caption == caption);
        if (index < 0)
            index = buttons.FindIndex(button => button.Caption?.StartsWith(caption, StringComparison.Ordinal) == true);
        // Flips Y to match the mouse position: at a height of 1080, a centre at 100 becomes 980.
        // Without a match the position is the default.
        at = index < 0 ? default : new(buttons[index].Centre.X, Height - buttons[index].Centre.Y);
        return index >= 0;
    }

    private static float Height => StageHost.Current.Graphics.Height;

    /// <summary>The pointer position in the space of the current GUI matrix.</summary>
    public Vector2 Pointer =>
        Matrix.Inverse.MultiplyPoint3x4(new(Input.MousePosition.X, Height - Input.MousePosition.Y, 0f));

    public bool IsUnder(Rect place) => place.Contains(Pointer);

    /// <summary>Returns true when the pointer is released over the control on which it was pressed.</summary>
    public bool Press(int id, Rect place)
    {
        if (!Enabled)
            return false;
        // Where controls overlap, the one called last takes the press, because it overwrites the
        // ID set by those before it.
        if (Input.GetMouseButtonDown(0) && IsUnder(place))
            Hot = id;
        return Hot == id && Input.GetMouseButtonUp(0) && IsUnder(place);
    }

    /// <summary>
    /// Corners run from the upper left by way of the upper right. V is 1 at the top edge, which
    /// keeps textures upright.
    /// </summary>
    public void Fill(Rect place, Color32 color, Texture? texture = null)
    {
        Color tinted = (Color)color * Tint;
        Begin(texture);
        Corner(place.X, place.Y, tinted, 0, 1);
        Corner(place.XMax, place.Y, tinted, 1, 1);
        Corner(place.XMax, place.YMax, tinted, 1, 0);
        Corner(place.X, place.YMax, tinted, 0, 0);
        EndQuad(texture);
    }

    public Vector2 Measure(string shown, GuiStyle style) =>
        new(
            text.PreferredWidth(shown, Settings(style, default)),
            text.PreferredHeight(shown, Settings(style, default))
        );

    /// <summary>
    /// The tint is applied to the text colour here, so Text passes the generated vertex colours on
    /// without tinting them again. The pivot at the upper left makes glyph positions relative to
    /// that corner of the place.
    /// </summary>
    private TextSettings Settings(GuiStyle style, Vector2 size) =>
        new()
        {
            Font = Font.Default,
            FontSize = style.FontSize,
            Color = style.TextColor * Tint,
            Extents = size,
            Pivot = new(0f, 1f),
            Anchor = style.Alignment,
            Vertical = VerticalWrap.Overflow,
        };

    public void Text(Rect place, string shown, GuiStyle style)
    {
        if (string.IsNullOrEmpty(shown))
            return;
        text.Generate(shown, Settings(style, place.Size));
        Texture2D glyphs = Font.Texture;
        ReadOnlySpan<UiVertex> quads = text.Vertices;
        // The bound leaves out the generator's last four vertices: of 12, only the quads at 0 and
        // 4 are drawn.
        for (int i = 0; i + 4 <= quads.Length - 4; i += 4)
        {
            // Opposite corners coincide, so the quad has no area and would only add useless
            // triangles.
            if (quads[i].Position == quads[i + 2].Position)
                continue;
            Begin(glyphs);
            for (int j = 0; j < 4; j++)
            {
                UiVertex corner = quads[i + j];
                // Y is subtracted because generated text grows upwards and GUI space grows
                // downwards.
                Corner(
                    place.X + corner.Position.X,
                    place.Y - corner.Position.Y,
                    corner.Color,
                    corner.Uv0.X,
                    corner.Uv0.Y
                );
            }
            EndQuad(glyphs);
        }
    }

    /// <summary>Consecutive quads with the same texture are batched into one draw call.</summary>
    private void Begin(Texture? texture)
    {
        // Only the last batch is compared, which preserves the drawing order: textures A, B, A
        // give three batches. A new one starts at the current end of the indices and is still
        // empty; EndQuad extends it.
        if (drawing.Batches.Count == 0 || !ReferenceEquals(drawing.Batches[^1].Texture, texture))
            drawing.Batches.Add(new(indices.Count, 0, null, texture));
    }

    private void Corner(float x, float y, Color32 color, float u, float v)
    {
        // The matrix works in GUI space, so it must be applied before Y is flipped.
        Vector3 at = Matrix.MultiplyPoint3x4(new(x, y, 0f));
        vertices.Add(
            new()
            {
                Position = new(at.X, Height - at.Y, 0f),
                Color = color,
                Uv0 = new(u, v, 0, 0),
            }
        );
    }

    /// <summary>
    /// Expects exactly four Corner calls since Begin. They become two triangles that share a
    /// diagonal: with 8 vertices in the list, the indices are 4, 5, 6 and 4, 6, 7.
    /// </summary>
    private void EndQuad(Texture? texture)
    {
        int first = vertices.Count - 4;
        indices.AddRange([first, first + 1, first + 2, first, first + 2, first + 3]);
        drawing.Batches[^1] = drawing.Batches[^1] with
        {
            IndexCount = drawing.Batches[^1].IndexCount + 6,
            Texture = texture,
        };
    }
}
