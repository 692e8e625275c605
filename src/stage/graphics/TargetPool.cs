/*
 * Lends render targets and takes them back for reuse. Take moves a matching target from the free
 * list to the taken set or creates one, Return moves it back with the current frame number, and
 * EndFrame, which advances that number, destroys those left free too long.
 */
namespace Stage.Graphics;

/// <summary>Render targets that are taken for a moment. One that nobody took for a second of frames gives its memory back.</summary>
internal sealed class TargetPool
{
    private const int Patience = 60;
    private readonly List<(RenderTexture Target, int Frame)> free = [];
    private readonly HashSet<RenderTexture> taken = [];
    private int frame;

    public RenderTexture Take(int width, int height, int depthBits, TextureFormat format, int samples)
    {
        (width, height, samples) = (Math.Max(1, width), Math.Max(1, height), Math.Max(1, samples));
        // Depth need only be present or absent in both; the number of bits may differ from what
        // was asked.
        int found = free.FindLastIndex(f => f.Target.Width == width && f.Target.Height == height && f.Target.Format == format
            && f.Target.Samples == samples && f.Target.DepthBits > 0 == depthBits > 0);
        RenderTexture target;
        if (found < 0) target = new(width, height, depthBits, format, samples) { Name = "Temporary" };
        else { target = free[found].Target; free.RemoveAt(found); }
        (target.FilterMode, target.WrapMode) = (FilterMode.Bilinear, TextureWrap.Clamp);
        taken.Add(target);
        return target;
    }

    public void Return(RenderTexture? target)
    {
        // Ignores null, a second return and targets that did not come from here.
        if (target != null && taken.Remove(target)) free.Add((target, frame));
    }

    public void EndFrame()
    {
        frame++;
        for (int i = free.Count - 1; i >= 0; i--)
            if (frame - free[i].Frame > Patience) { StageObject.DestroyNow(free[i].Target); free.RemoveAt(i); }
    }
}
