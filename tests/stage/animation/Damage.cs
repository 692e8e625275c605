namespace Stage.Tests;

internal static class Damage
{
    /// <summary>
    /// Copies of a file that are cut, have flipped bits or hold a huge length. They are the same in every run.
    /// </summary>
    public static IEnumerable<byte[]> Variants(byte[] whole, int count)
    {
        Random random = new(1);
        for (int i = 0; i < count; i++)
        {
            byte[] bytes = [.. whole];
            // Headers are small, so early places are chosen more often.
            int at = (int)(Math.Pow(random.NextDouble(), 3) * (bytes.Length - 5));
            if (i % 3 == 1)
                bytes[at] ^= (byte)(1 << random.Next(8));
            else if (i % 3 == 2)
                ((ReadOnlySpan<byte>)(i % 2 == 0 ? [255, 255, 255, 255, 7] : [240, 255, 255, 127])).CopyTo(
                    bytes.AsSpan(at)
                );
            yield return i % 3 == 0 ? bytes[..at] : bytes;
        }
    }
}
