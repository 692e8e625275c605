using Stage;

namespace Packer;

/// <summary>A corner of a face of a shape. Equal corners become one vertex.</summary>
internal readonly record struct Corner(
    Vector3 Position,
    Vector3 Normal,
    Vector4 Uv,
    Color32 Color,
    Skin Skin = default
);

/// <summary>The two bones that move a corner, and the weight of the second.</summary>
internal readonly record struct Skin(int First, int Second, float Blend)
{
    public BoneWeight Weights =>
        Blend > 0.5f
            ? new Skin(Second, First, 1f - Blend).Weights
            : new()
            {
                Bone0 = (ushort)First,
                Bone1 = (ushort)Second,
                Weight0 = 1f - Blend,
                Weight1 = Blend,
            };
}
