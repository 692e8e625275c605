using Stage.Graphics;

public static class VolumeExtensions
{
    /// <summary>
    /// Returns an effect of the volume's own copy of its profile, or null if the volume, the profile or the effect is
    /// missing.
    /// </summary>
    public static T? FindEffect<T>(this Volume? volume)
        where T : VolumeComponent => volume != null && volume.Profile != null ? volume.Profile.Get<T>() : null;
}
