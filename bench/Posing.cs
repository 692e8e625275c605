/*
 * Compares the animator's posing with a native library's on skeletons of equal bone count. Prepare
 * creates the character and builds the peer's model and clip by hand in native memory. Peer
 * computes matrices for the next stored frame, LocalPose only advances the animator, and
 * WorldMatrices also reads every node's world matrix, which brings it closest to the peer's
 * result.
 */
using System.Runtime.InteropServices;
using BenchmarkDotNet.Attributes;
using Raylib_cs;
using Stage;

namespace Bench;

/// <summary>
/// From a clip to the matrices of 24 bones. The peer looks up a frame without interpolating, and has no hierarchy to
/// update, since its clips are stored in model space.
/// </summary>
[MemoryDiagnoser]
public unsafe class Posing : AnimationBench
{
    private const int FrameCount = 30;

    private Animator animator = null!;
    private SceneNode[] nodes = [];
    private Model model;
    private ModelAnimation clip;
    private int frame;

    protected override void Prepare()
    {
        animator = NewCharacter();
        nodes = animator.GetComponentsInChildren<SceneNode>();
        model = new()
        {
            BoneCount = BoneCount,
            BindPose = NewPose(0),
            MeshCount = 1,
            Meshes = Allocate<Raylib_cs.Mesh>(1),
        };
        model.Meshes->BoneCount = BoneCount;
        model.Meshes->BoneMatrices = Allocate<System.Numerics.Matrix4x4>(BoneCount);
        var poses = (Transform**)Allocate<nint>(FrameCount);
        for (int i = 0; i < FrameCount; i++)
            poses[i] = NewPose(i * 0.03f);
        // The fields of the peer's struct are read-only.
        ClipLayout layout = new(BoneCount, FrameCount, (nint)Allocate<BoneInfo>(BoneCount), (nint)poses);
        // Overwrites the struct through a pointer, so ClipLayout must match ModelAnimation in
        // field order, types and size. The field is pinned because the collector could move this
        // object.
        fixed (ModelAnimation* target = &clip)
            *(ClipLayout*)target = layout;
    }

    /// <summary>
    /// Steps through frames 1 to 29, then 0, so the index stays within the poses.
    /// </summary>
    [Benchmark(Baseline = true)]
    public void Peer() => Raylib.UpdateModelAnimationBones(model, clip, frame = (frame + 1) % FrameCount);

    [Benchmark]
    public void LocalPose() => animator.Update(0.02f);

    [Benchmark]
    public void WorldMatrices()
    {
        animator.Update(0.02f);
        foreach (SceneNode node in nodes)
            _ = node.LocalToWorld;
    }

    /// <summary>
    /// Native memory stays where it is, so the structs can keep raw pointers to it. It starts as
    /// zeros.
    /// </summary>
    private static T* Allocate<T>(int count)
        where T : unmanaged => (T*)NativeMemory.AllocZeroed((nuint)count, (nuint)sizeof(T));

    /// <summary>
    /// Bones stand one unit apart along y. Only the angle differs between poses: frame 29 has 0.87.
    /// </summary>
    private static Transform* NewPose(float angle)
    {
        Transform* pose = Allocate<Transform>(BoneCount);
        for (int bone = 0; bone < BoneCount; bone++)
            pose[bone] = new()
            {
                Translation = new(0, bone, 0),
                Rotation = System.Numerics.Quaternion.CreateFromYawPitchRoll(angle, bone, 0),
                Scale = new(1),
            };
        return pose;
    }

    /// <summary>
    /// Fields lie in the order declared here, which the copy in Prepare relies on.
    /// </summary>
    private readonly record struct ClipLayout(int BoneCount, int FrameCount, nint Bones, nint FramePoses);
}
