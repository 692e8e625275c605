/*
 * Scales one draw of a generator to a range, so each call moves the generator on.
 */
using Stage;

namespace Packer;

internal static class RandomRanges
{
    public static float Between(this System.Random random, float min, float max) =>
        Maths.Lerp(min, max, random.NextSingle());
}
