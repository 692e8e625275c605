/*
 * Turns each channel of an animation into tracks that address their target by node name. Convert
 * drops the channels whose node has no name in the template, Tracks picks the sampler and value
 * conversion for the animated property, and Track copies the key times and converts the values.
 * Positions go through the same ModelSpace that places the nodes, so both must come from one
 * import.
 */
using Stage;
using Stage.Animation;
using Float4 = System.Numerics.Vector4;
using Gltf = SharpGLTF.Schema2;

namespace Packer;

/// <summary>
/// Converts a glTF animation. Keys and their interpolation are kept, since resampling would bend them.
/// </summary>
internal static class ModelClips
{
    /// <param name="nameOf">Gives the name of a node in the template, or null if it is not part of it.</param>
    public static AnimationClip Convert(Gltf.Animation animation, ModelSpace space, Func<Gltf.Node, string?> nameOf)
    {
        List<ClipTrack> tracks = [];
        foreach (Gltf.AnimationChannel channel in animation.Channels)
            if (channel.TargetNode is { } node && nameOf(node) is { } name)
                tracks.AddRange(Tracks(channel, name, space));
        AnimationClip clip = new();
        clip.SetTracks(tracks);
        clip.ExtendToLastKey();
        return clip;
    }

    /// <summary>
    /// A translation, rotation or scale channel gives one track. A weights channel holds the
    /// weights of all shapes in each key, so it is split into one track per blend shape, which
    /// picks its own index and scales it to percent: 0.25 becomes 25. Weights on a node without a
    /// mesh give no track.
    /// </summary>
    private static IEnumerable<ClipTrack> Tracks(Gltf.AnimationChannel channel, string node, ModelSpace space) =>
        channel.TargetNodePath switch
        {
            Gltf.PropertyPath.translation =>
            [
                Track(new(node, TrackKind.Position), channel.GetTranslationSampler(), v => space.Point(v).ToFloat4()),
            ],
            Gltf.PropertyPath.rotation =>
            [
                Track(
                    new(node, TrackKind.Rotation),
                    channel.GetRotationSampler(),
                    q => ModelSpace.Rotation(q).ToFloat4()
                ),
            ],
            Gltf.PropertyPath.scale => [Track(new(node, TrackKind.Scale), channel.GetScaleSampler(), v => new(v, 0f))],
            Gltf.PropertyPath.weights when channel.TargetNode.Mesh is { } mesh => ModelMeshes
                .BlendShapeNames(mesh)
                .Select(
                    (shape, index) =>
                        Track(
                            new(node, TrackKind.Property, $"{nameof(SkinnedRenderer)}.{shape}"),
                            channel.GetMorphSampler(),
                            weights => new(weights[index] * 100f, 0, 0, 0)
                        )
                ),
            _ => [],
        };

    /// <param name="convert">A linear map, so that it serves for tangents too.</param>
    private static ClipTrack Track<T>(TrackTarget target, Gltf.IAnimationSampler<T> sampler, Func<T, Float4> convert)
    {
        if (sampler.InterpolationMode == Gltf.AnimationInterpolationMode.CUBICSPLINE)
        {
            var cubic = sampler.GetCubicKeys().ToArray();
            // Each cubic key stores three values in this order, so two keys give two times and six
            // values. The tangents go through the same conversion as the values.
            var values = cubic.SelectMany(key => new[] { key.Value.TangentIn, key.Value.Value, key.Value.TangentOut });
            return new(target, Interpolation.Cubic, [.. cubic.Select(key => key.Key)], [.. values.Select(convert)]);
        }
        var keys = sampler.GetLinearKeys().ToArray();
        return new(
            target,
            sampler.InterpolationMode == Gltf.AnimationInterpolationMode.STEP
                ? Interpolation.Step
                : Interpolation.Linear,
            [.. keys.Select(key => key.Key)],
            [.. keys.Select(key => convert(key.Value))]
        );
    }
}
