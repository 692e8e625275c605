using Silk.NET.OpenGL;

namespace Stage.Graphics.Gl;

/// <summary>
/// One uniform buffer that holds the skinning matrices of all renderers. A pose is appended when it has changed, and
/// every further draw only binds its range. When the buffer is full it is orphaned and filled anew.
/// </summary>
internal sealed unsafe class GlPoses : GpuCopy
{
    private const int Capacity = 4 << 20;

    private readonly GlDevice device;
    private readonly uint buffer;
    private readonly int alignment;
    private int used = Capacity;
    private int generation;
    private int boundOffset = -1;

    public GlPoses(GlDevice device)
    {
        this.device = device;
        buffer = device.Api.GenBuffer();
        device.Live++;
        alignment = Math.Max(16, device.Api.GetInteger(GetPName.UniformBufferOffsetAlignment));
    }

    /// <summary>
    /// OpenGL requires a bound range to be as large as the shader's block, however few bones are used.
    /// </summary>
    private int BlockSize => device.MaxBones * sizeof(Matrix4x4);

    public void Bind(SkinPose pose)
    {
        if (pose.Uploaded != (generation, pose.Version))
            Upload(pose);
        if (boundOffset != pose.GpuOffset)
            device.Api.BindBufferRange(BufferTargetARB.UniformBuffer, 0, buffer, pose.GpuOffset, (nuint)BlockSize);
        boundOffset = pose.GpuOffset;
    }

    private void Upload(SkinPose pose)
    {
        GL gl = device.Api;
        gl.BindBuffer(BufferTargetARB.UniformBuffer, buffer);
        if (used + BlockSize > Capacity)
        {
            gl.BufferData(BufferTargetARB.UniformBuffer, Capacity, null, BufferUsageARB.StreamDraw);
            generation++;
            (used, boundOffset) = (0, -1);
        }
        ReadOnlySpan<Matrix4x4> matrices = pose.Matrices[..Math.Min(device.MaxBones, pose.Matrices.Length)];
        gl.BufferSubData(BufferTargetARB.UniformBuffer, used, matrices);
        (pose.GpuOffset, pose.Uploaded) = (used, (generation, pose.Version));
        used += (matrices.Length * sizeof(Matrix4x4) + alignment - 1) / alignment * alignment;
        device.World.Stats.PoseUploads++;
    }

    protected override void Free()
    {
        device.Api.DeleteBuffer(buffer);
        device.Live--;
    }
}
