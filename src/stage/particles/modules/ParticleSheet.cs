using Stage.Particles;

namespace Stage;

/// <summary>Flip-book animation: the texture is a grid of frames, counted row by row from the top left.</summary>
[Serializable]
public sealed class ParticleSheet
{
    public bool Enabled { get; set; } = true;
    public int Columns
    {
        get;
        set => field = Math.Clamp(value, 1, 256);
    } = 1;
    public int Rows
    {
        get;
        set => field = Math.Clamp(value, 1, 256);
    } = 1;

    /// <summary>How often a particle runs through all frames in its life. With 0 it keeps its start frame.</summary>
    public float Cycles { get; set; } = 1f;

    /// <summary>The first frame. A range of [0, number of frames] picks any of them.</summary>
    public ParticleAmount StartFrame;

    /// <summary>Returns the texture coordinates of a particle's current frame.</summary>
    internal Rect FrameAt(float age, uint seed)
    {
        int frames = Columns * Rows;
        int frame = (int)StartFrame.For(0f, seed, RandomChannel.Frame) + (int)(age * Cycles * frames);
        frame = (frame % frames + frames) % frames;
        var (row, column) = Math.DivRem(frame, Columns);
        return new((float)column / Columns, (float)(Rows - 1 - row) / Rows, 1f / Columns, 1f / Rows);
    }
}
