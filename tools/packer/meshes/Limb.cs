/*
 * Turns a chain of joints into the quads of a closed tube, which MeshBuilder then welds into a
 * mesh. The constructor moves the joints into root space and measures their distances along the
 * chain; the splines, texture coordinates, colours and bone weights are all computed from those
 * distances. Faces takes its quads from SmoothFaces, which strings the rings of Tube between two
 * round Ends and lets CornerAt make the corners. CornerAt works from the rings and not from the
 * quad, so neighbouring smooth quads yield equal corners that can share a vertex.
 */
using Stage;
using Stage.Content;

namespace Packer;

/// <summary>
/// A smooth tube with round ends through a chain of bones. Each stretch follows the bone at its start, and the weights
/// blend over one width around each joint. The number of faces does not depend on the sizes, as blend shapes require.
/// </summary>
internal sealed class Limb
{
    private const int MaxRings = 64;
    private const int MaxRingsPerEnd = 4;

    private readonly MeshShape shape;
    private readonly Bone[] bones;
    private readonly Vector3[] joints;

    /// <summary>Half the width and half the depth at each joint, in x and y.</summary>
    private readonly Vector3[] radii;

    /// <summary>The distance of each joint from the first.</summary>
    private readonly float[] distances;

    /// <param name="Front">The direction in which the depth is measured.</param>
    private readonly record struct Ring(
        Vector3 Center,
        Vector3 Direction,
        Vector3 Front,
        Vector3 Radii,
        float Distance
    );

    public Limb(MeshShape shape, Bone[] bones)
    {
        this.shape = shape;
        this.bones = bones;
        // Without depths the cross-section is round. Without offsets the joints lie at the origins
        // of the bones, so a bone that is given several times needs offsets to keep its joints
        // apart.
        float[] depths = shape.Depths ?? shape.Widths;
        Vector3[] offsets = shape.Offsets ?? new Vector3[bones.Length];
        if (
            bones.Length < 2
            || shape.Widths.Length != bones.Length
            || depths.Length != bones.Length
            || offsets.Length != bones.Length
        )
            throw new ContentException(
                "A limb runs \"Along\" two or more bones, with one width, depth or offset for each.",
                shape.Line
            );
        if (shape.Rings is < 1 or > MaxRings)
            throw new ContentException($"A limb has 1 to {MaxRings} \"Rings\".", shape.Line);
        joints = [.. bones.Zip(offsets, (bone, offset) => bone.ToRoot.MultiplyPoint3x4(offset) + shape.Position)];
        radii = [.. shape.Widths.Zip(depths, (width, depth) => new Vector3(width, depth, 0f) * 0.5f)];
        distances = new float[bones.Length];
        for (int i = 1; i < bones.Length; i++)
        {
            distances[i] = distances[i - 1] + (joints[i] - joints[i - 1]).Length;
            // Tangent divides by these differences, so each must be above zero. The negated
            // comparison also rejects NaN.
            if (!(distances[i] > distances[i - 1]))
                throw new ContentException($"The limb has two joints in one place at \"{bones[i].Name}\".", shape.Line);
        }
    }

    public IEnumerable<Corner[]> Faces()
    {
        return shape.Smooth > 0f ? SmoothFaces() : SmoothFaces().Select(Flattened);

        // The diagonals give one normal for the whole quad. They still span a plane at a pole,
        // where two neighbouring corners coincide.
        static Corner[] Flattened(Corner[] face)
        {
            Vector3 first = (face[2].Position - face[0].Position).Normalized;
            Vector3 normal = Vector3.Cross(first, (face[3].Position - face[1].Position).Normalized).Normalized;
            return Array.ConvertAll(face, corner => corner with { Normal = normal });
        }
    }

    private IEnumerable<Corner[]> SmoothFaces()
    {
        List<Ring> tube = Tube();
        // The first end is made from tube to pole, so it is reversed to let the rings run from
        // pole to pole. The winding of the quads and the pole normals in CornerAt rely on this
        // order.
        List<Ring> rings = [.. End(tube[0], -1f).Reverse(), .. tube, .. End(tube[^1], 1f)];
        for (int ring = 1; ring < rings.Count; ring++)
        for (int side = 0; side < shape.Sides; side++)
            yield return
            [
                CornerAt(rings, ring - 1, side),
                CornerAt(rings, ring, side),
                CornerAt(rings, ring, side + 1),
                CornerAt(rings, ring - 1, side + 1),
            ];
    }

    private List<Ring> Tube()
    {
        List<Ring> rings = [];
        Vector3 direction = (joints[1] - joints[0]).Normalized;
        // The start value must not be parallel to the limb, or nothing would be left of it after
        // the projection below. With a direction.Z of 0.9 it is therefore up.
        Vector3 front = shape.Front ?? (MathF.Abs(direction.Z) < 0.8f ? Vector3.Forward : Vector3.Up);
        // Later stretches skip step 0, which would repeat the last ring before it. Three joints
        // with 4 rings per stretch give 5 + 4 = 9 rings.
        for (int stretch = 0; stretch + 1 < joints.Length; stretch++)
        for (int step = stretch == 0 ? 0 : 1; step <= shape.Rings; step++)
        {
            // The rings are closer together near the joints, where the limb bends.
            float even = (float)step / shape.Rings;
            // With 4 rings, step 1 has even = 0.25 and a smoothstep of 0.156, which moves t to
            // 0.194.
            float t = Maths.Lerp(even, even * even * (3f - 2f * even), 0.6f);
            direction = (Spline(joints, stretch, t + 0.01f) - Spline(joints, stretch, t - 0.01f)).Normalized;
            // Projecting the previous ring's front, instead of choosing a new one, keeps the tube
            // from twisting between rings.
            front = Vector3.ProjectOnPlane(front, direction).Normalized;
            // The cubic can swing below zero where widths change sharply, and a negative radius
            // would turn the ring inside out.
            Vector3 size = Vector3.Max(Vector3.Zero, Spline(radii, stretch, t));
            float distance = Maths.Lerp(distances[stretch], distances[stretch + 1], t);
            rings.Add(new(Spline(joints, stretch, t), direction, front, size, distance));
        }
        return rings;
    }

    /// <summary>The rings of a round end, from the tube to the pole.</summary>
    private IEnumerable<Ring> End(Ring last, float sign)
    {
        float height = MathF.Min(last.Radii.X, last.Radii.Y) * shape.Roundness * sign;
        // The steps follow a quarter circle, so the last has radius 0 and is the pole. With 12
        // sides they are at 30, 60 and 90 degrees; a flat end needs just the last.
        int steps = shape.Roundness == 0f ? 1 : Math.Clamp(shape.Sides / 4, 1, MaxRingsPerEnd);
        for (int step = 1; step <= steps; step++)
        {
            var (sine, cosine) = float.SinCosPi(0.5f * step / steps);
            yield return last with
            {
                Center = last.Center + last.Direction * (height * sine),
                Radii = last.Radii * cosine,
                Distance = last.Distance + height * sine,
            };
        }
    }

    /// <summary>A cubic through one value for each joint, with tangents that allow for unequal stretches.</summary>
    private Vector3 Spline(Vector3[] values, int stretch, float t)
    {
        // Tangents are slopes per unit of distance, so the length scales them to this stretch. The
        // result is exactly the joint's value at t = 0 and the next joint's at t = 1.
        float length = distances[stretch + 1] - distances[stretch];
        Vector3 bulge = Tangent(stretch) * (1f - t) - Tangent(stretch + 1) * t;
        return values[stretch]
            + (values[stretch + 1] - values[stretch]) * (t * t * (3f - 2f * t))
            + bulge * (t * (1f - t) * length);

        Vector3 Tangent(int joint)
        {
            // The first and last joint have one neighbour, so their slope is that of the single
            // stretch beside them.
            var (before, after) = (Math.Max(0, joint - 1), Math.Min(values.Length - 1, joint + 1));
            return (values[after] - values[before]) / (distances[after] - distances[before]);
        }
    }

    private Corner CornerAt(List<Ring> rings, int index, int side)
    {
        Ring ring = rings[index];
        Vector3 along =
            Point(rings[Math.Min(index + 1, rings.Count - 1)], side) - Point(rings[Math.Max(index - 1, 0)], side);
        Vector3 around = Point(ring, side + 1) - Point(ring, side + shape.Sides - 1);
        Vector3 normal = Vector3.Cross(along.Normalized, around.Normalized).Normalized;
        // At a pole the ring has no extent and the cross product vanishes. The normal then points
        // out of the limb, against its direction in the first half.
        if (normal == Vector3.Zero)
            normal = index < rings.Count / 2 ? -ring.Direction : ring.Direction;
        Vector4 uv = new((float)side / shape.Sides, ring.Distance, 0, 0);
        Color color = Color.Lerp(shape.Color, shape.Foot ?? shape.Color, ring.Distance / distances[^1]);
        return new(Point(ring, side), normal, uv, color, SkinAt(ring.Distance));
    }

    private Vector3 Point(Ring ring, int side)
    {
        // The remainder puts side = Sides exactly on side 0, which closes the tube, while the
        // texture coordinate there is 1 and not 0.
        var (sine, cosine) = float.SinCosPi(2f * (side % shape.Sides) / shape.Sides);
        return ring.Center
            + Vector3.Cross(ring.Direction, ring.Front) * (cosine * ring.Radii.X)
            + ring.Front * (sine * ring.Radii.Y);
    }

    private Skin SkinAt(float distance)
    {
        int joint = 0;
        // Finds the nearest joint, as the zones change half way between joints.
        while (joint + 1 < joints.Length && distance > (distances[joint] + distances[joint + 1]) / 2f)
            joint++;
        if (joint == 0)
            return new(bones[0].Index, bones[0].Index, 0f);
        // The zone ends half way to the next joint at the latest, so that a vertex never needs a third bone.
        float reach = MathF.Min(radii[joint].X, (distances[joint] - distances[joint - 1]) / 2f);
        if (joint + 1 < joints.Length)
            reach = MathF.Min(reach, (distances[joint + 1] - distances[joint]) / 2f);
        // For a joint at 2 with radius 0.2, a distance of 2.1 gives t = 0.75 and a weight of 0.84
        // for the joint's own bone. The lower limit avoids dividing by zero where the width is 0.
        float t = Maths.Clamp01(0.5f + (distance - distances[joint]) / (2f * MathF.Max(reach, 1e-6f)));
        return new(bones[joint - 1].Index, bones[joint].Index, t * t * (3f - 2f * t));
    }
}
