/*
 * Groups graphics into index ranges that can each be drawn in one call. Begin resets the count,
 * Add is called in draw order and puts the renderer in a batch chosen by Find, and Write turns the
 * batches into one index array and a batch list. Batch objects stay in a pool between runs, and
 * just the first count of them are current. A renderer's IndexCount must not change between Add
 * and Write, because Add sums the totals.
 */
using Stage.Graphics;

namespace Stage.UI;

/// <summary>
/// Batches graphics into draw calls. A graphic can join an earlier batch with the same render state if it overlaps
/// nothing that is drawn in between.
/// </summary>
internal sealed class BatchBuilder
{
    /// <summary>How many earlier batches are searched for a match.</summary>
    private const int Reach = 32;

    /// <summary>The number of graphics that share a bounding box in the coarse overlap test.</summary>
    private const int ChunkSize = 16;

    private sealed class Batch
    {
        public SceneMaterial? Material;
        public Texture? Texture;
        public Rect? Clip;
        public int IndexCount;
        public readonly List<(UiRenderer Renderer, int First)> Parts = [];
        public readonly List<Rect> Bounds = [];
        public readonly List<Rect> Chunks = [];

        /// <summary>
        /// Chunk n is the union of bounds 16n to 16n + 15, so a rectangle that misses the union
        /// skips those tests. With 20 bounds, chunk 1 covers 16 to 19, which is why end is capped
        /// at the count.
        /// </summary>
        public bool Overlaps(Rect rect)
        {
            for (int chunk = 0; chunk < Chunks.Count; chunk++)
            {
                if (!Chunks[chunk].Overlaps(rect))
                    continue;
                int end = Math.Min(Bounds.Count, (chunk + 1) * ChunkSize);
                for (int i = chunk * ChunkSize; i < end; i++)
                    if (Bounds[i].Overlaps(rect))
                        return true;
            }
            return false;
        }
    }

    private readonly List<Batch> pool = [];
    private int count;

    public void Begin() => count = 0;

    public void Add(UiRenderer renderer, int firstVertex, Rect bounds, SceneMaterial? material)
    {
        Batch batch = Find(bounds, material, renderer.Texture, renderer.Clip);
        // Tested before the bounds are added: at counts 0, 16 and 32 the graphic opens a new
        // chunk, otherwise it widens the last one.
        if (batch.Bounds.Count % ChunkSize == 0)
            batch.Chunks.Add(bounds);
        else
            batch.Chunks[^1] = Rects.Union(batch.Chunks[^1], bounds);
        batch.Bounds.Add(bounds);
        batch.Parts.Add((renderer, firstVertex));
        batch.IndexCount += renderer.IndexCount;
    }

    private Batch Find(Rect bounds, SceneMaterial? material, Texture? texture, Rect? clip)
    {
        for (int i = count - 1; i >= 0 && i >= count - Reach; i--)
        {
            Batch batch = pool[i];
            // The match comes before the overlap test because a graphic that joins this batch is
            // drawn after its present parts. Overlapping a batch with another state ends the
            // search, as joining an earlier one would draw the graphic beneath it.
            if (
                ReferenceEquals(batch.Material, material)
                && ReferenceEquals(batch.Texture, texture)
                && batch.Clip == clip
            )
                return batch;
            if (batch.Overlaps(bounds))
                break;
        }
        if (count == pool.Count)
            pool.Add(new());
        Batch next = pool[count++];
        next.Material = material;
        next.Texture = texture;
        next.Clip = clip;
        next.IndexCount = 0;
        next.Parts.Clear();
        next.Bounds.Clear();
        next.Chunks.Clear();
        return next;
    }

    public void Write(UiDrawing drawing)
    {
        int total = 0;
        for (int i = 0; i < count; i++)
            total += pool[i].IndexCount;
        if (drawing.Indices.Length < total)
            drawing.Indices = new int[total + total / 4];
        drawing.Batches.Clear();
        int at = 0;
        for (int i = 0; i < count; i++)
        {
            Batch batch = pool[i];
            drawing.Batches.Add(new(at, batch.IndexCount, batch.Material, batch.Texture, batch.Clip));
            foreach (var (renderer, first) in batch.Parts)
            {
                renderer.FirstIndexInCanvas = at;
                // Mesh indices count from the renderer's own first vertex, so they are shifted to
                // its range: index 2 with first 100 becomes 102.
                for (int j = 0; j < renderer.IndexCount; j++)
                    drawing.Indices[at++] = renderer.Indices[j] + first;
            }
        }
        drawing.IndexCount = total;
        // Clear unused pooled batches, so that they do not keep destroyed objects alive.
        for (int i = count; i < pool.Count; i++)
        {
            pool[i].Parts.Clear();
            (pool[i].Material, pool[i].Texture) = (null, null);
        }
    }
}
