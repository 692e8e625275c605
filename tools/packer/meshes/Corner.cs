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

/// <summary>The bones that move a corner.</summary>
/// <param name="Blend">The weight of the second and third bone together.</param>
/// <param name="Split">The third bone's share of that weight.</param>
internal readonly record struct Skin(int First, int Second, float Blend, int Third = 0, float Split = 0f)
{
    /// <summary>Heaviest first.</summary>
    public BoneWeight Weights
    {
        get
        {
            (int Bone, float Weight)[] all =
            [
                (First, 1f - Blend),
                (Second, Blend * (1f - Split)),
                (Third, Blend * Split),
            ];
            all = [.. all.OrderByDescending(entry => entry.Weight)];
            return new()
            {
                Bone0 = (ushort)all[0].Bone,
                Bone1 = (ushort)all[1].Bone,
                Bone2 = (ushort)all[2].Bone,
                Weight0 = all[0].Weight,
                Weight1 = all[1].Weight,
                Weight2 = all[2].Weight,
            };
        }
    }
}
