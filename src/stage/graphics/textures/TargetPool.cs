/*
 * Lends out render targets and keeps returned ones in a free list, so that a later matching
 * request can reuse one. Take removes a target from the list, and Return puts it back stamped with
 * the frame counter. EndFrame advances that counter, so idle time is measured in its calls.
 */
namespace Stage.Graphics;

/// <summary>A pool of temporary render targets. One that goes unused for 60 frames is destroyed.</summary>
internal sealed class TargetPool
{
    private const int MaxIdleFrames = 60;
    private readonly List<(RenderTexture Target, int Frame)> free = [];
    private int frame;

    public RenderTexture Take(
        int width,
        int height,
        int depthBits,
        TextureFormat format,
        int samples,
        bool linear = true
    )
    {
        width = Math.Max(1, width);
        height = Math.Max(1, height);
        samples = Math.Max(1, samples);
        // Depth counts only as present or absent: a request for 16 bits can get a target with 24.
        bool Fits(RenderTexture t) =>
            t != null
            && (t.Width, t.Height, t.Format, t.Samples, t.DepthBits > 0, t.IsLinear, t.HasMipmaps || t.IsCube)
                == (width, height, format, samples, depthBits > 0, linear, false);
        int found = free.Count - 1;
        while (found >= 0 && !Fits(free[found].Target))
            found--;
        RenderTexture target;
        if (found < 0)
            target = new(width, height, depthBits, format, samples, linear) { Name = "Temporary" };
        else
        {
            target = free[found].Target;
            free.RemoveAt(found);
        }
        (target.FilterMode, target.WrapMode) = (FilterMode.Bilinear, TextureWrap.Clamp);
        target.IsTemporary = true;
        return target;
    }

    public void Return(RenderTexture? target)
    {
        // Take sets the flag and Return clears it, so returning a target twice cannot list it
        // twice.
        if (target == null || !target.IsTemporary)
            return;
        target.IsTemporary = false;
        free.Add((target, frame));
    }

    /// <summary>Destroys all unused targets, for when the screen size has changed.</summary>
    public void Empty()
    {
        // Targets still lent out are not in the list and survive this.
        foreach (var (target, _) in free)
            StageObject.DestroyNow(target);
        free.Clear();
    }

    public void EndFrame()
    {
        frame++;
        // Runs backwards because RemoveAt shifts later entries. A target returned at frame 10 goes
        // when the counter reaches 71.
        for (int i = free.Count - 1; i >= 0; i--)
            if (frame - free[i].Frame > MaxIdleFrames)
            {
                StageObject.DestroyNow(free[i].Target);
                free.RemoveAt(i);
            }
    }
}
