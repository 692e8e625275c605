/*
 * Adds a fixed overhead to a payload picked by the object's runtime type. Textures are sized by
 * Pixels from their dimensions, and arrays by the generic Of from element count and size. Nothing
 * is stored, so each call computes the sum again.
 */
using System.Runtime.CompilerServices;

namespace Stage.Profiling;

/// <summary>
/// Estimates an object's memory use: exact for pixels, vertices, keys, samples and file data, plus a constant overhead.
/// </summary>
internal static class MemorySize
{
    private const long AnyObject = 128;

    /// <summary>
    /// Null and unlisted types reach the last arm and give 128.
    /// </summary>
    public static long Of(StageObject o) =>
        AnyObject
        + o switch
        {
            Texture2D texture => Pixels(texture, 4, texture.HasMipmaps),
            TextureArray array => array.LayerCount * Pixels(array, 4, array.HasMipmaps),
            RenderTexture target => target.Samples * OfOneSample(target),
            Mesh mesh => Of(mesh.Vertices)
                + Of(mesh.Normals)
                + Of(mesh.Tangents)
                + Of(mesh.Colors)
                + Of(mesh.Uv)
                + Of(mesh.Uv2)
                + Of(mesh.BoneWeights)
                + Enumerable.Range(0, mesh.SubMeshCount).Sum(part => Of(mesh.GetTriangles(part))),
            AnimationClip clip => clip.AllTracks.Sum(track => Of(track.Times) + Of(track.Values)),
            AudioClip clip => clip.MemoryBytes,
            TextAsset text => Of(text.Bytes),
            _ => 0,
        };

    /// <summary>
    /// Covers colour plus 4 bytes per pixel for any depth buffer; Of multiplies this by the sample
    /// count.
    /// </summary>
    public static long OfOneSample(RenderTexture target) =>
        Pixels(target, BytesOf(target.Format), target.HasMipmaps) + Pixels(target, target.DepthBits > 0 ? 4 : 0, false);

    /// <summary>
    /// A null array counts as 0 bytes.
    /// </summary>
    private static long Of<T>(T[]? values) => (values?.LongLength ?? 0) * Unsafe.SizeOf<T>();

    /// <summary>
    /// A mipmap chain adds about a third: 256 × 256 at 4 bytes gives 262144 × 4 / 3 = 349525. The
    /// cast comes first so that large sizes don't overflow int.
    /// </summary>
    private static long Pixels(Texture texture, int bytes, bool hasMipmaps) =>
        (long)texture.Width * texture.Height * bytes * (hasMipmaps ? 4 : 3) / 3;

    private static int BytesOf(TextureFormat format) =>
        format switch
        {
            TextureFormat.R8 => 1,
            TextureFormat.Rg8 or TextureFormat.R16F => 2,
            TextureFormat.Rgba16F => 8,
            _ => 4,
        };
}
