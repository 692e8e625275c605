namespace OrxPostProcess;

/// <summary>A profiling sample that ends when it is disposed.</summary>
internal readonly ref struct ProfilingScope
{
    private readonly CommandBuffer cmd;
    private readonly string name;

    public ProfilingScope(CommandBuffer cmd, string name)
    {
        this.cmd = cmd;
        this.name = name;
        cmd.BeginSample(name);
    }

    public void Dispose() => cmd.EndSample(name);
}
