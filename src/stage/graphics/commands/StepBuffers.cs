namespace Stage;

/// <summary>The command buffers attached to a camera or a light, which are executed in every frame.</summary>
internal sealed class StepBuffers<TStep>
    where TStep : struct, Enum
{
    private (TStep At, CommandBuffer Buffer)[] buffers = [];

    public int Count => buffers.Length;

    public void Add(TStep at, CommandBuffer buffer) => buffers = [.. buffers, (at, buffer)];

    public void Remove(TStep at, CommandBuffer buffer) =>
        buffers = [.. buffers.Where(held => !held.Equals((at, buffer)))];

    public void Clear() => buffers = [];

    public CommandBuffer[] At(TStep step) =>
        [.. buffers.Where(held => held.At.Equals(step)).Select(held => held.Buffer)];

    /// <summary>Executes the buffers of a step. Returns false if there are none.</summary>
    public bool Run(TStep step)
    {
        bool ran = false;
        foreach (var (at, buffer) in buffers)
        {
            if (!EqualityComparer<TStep>.Default.Equals(at, step))
                continue;
            ran = true;
            try
            {
                StageHost.Current.Graphics.Execute(buffer);
            }
            catch (Exception error)
            {
                DebugLog.Exception(error);
            }
        }
        return ran;
    }
}
