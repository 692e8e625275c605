using Stage.Assets;
using Stage.Content;
using Float4 = System.Numerics.Vector4;

namespace Stage.Animation;

/// <summary>The binary form of a clip in packed content.</summary>
internal static class ClipFile
{
    public static byte[] Write(AnimationClip clip)
    {
        using MemoryStream bytes = new();
        using BinaryWriter to = new(bytes);
        to.Write(clip.Length);
        ClipTrack[] tracks = [.. clip.AllTracks];
        to.Write7BitEncodedInt(tracks.Length);
        foreach (ClipTrack track in tracks)
        {
            to.Write(track.Target.Path);
            to.Write((byte)track.Target.Kind);
            to.Write(track.Target.Property);
            to.Write((byte)track.Interpolation);
            to.WriteArray(track.Times);
            to.WriteArray(track.Values);
        }
        to.Write7BitEncodedInt(clip.SortedEvents.Length);
        foreach (AnimationEvent item in clip.SortedEvents)
        {
            to.Write(item.Time);
            to.Write(item.Method);
            new ContentValue(item.Argument).Write(to);
        }
        return bytes.ToArray();
    }

    /// <exception cref="InvalidDataException">The bytes are damaged.</exception>
    public static AnimationClip Read(byte[] bytes)
    {
        using BinaryReader from = new(new MemoryStream(bytes));
        try
        {
            return Read(from);
        }
        catch (Exception error) when (error is IOException or FormatException or ArgumentException)
        {
            throw new InvalidDataException($"The clip is damaged: {error.Message}", error);
        }
    }

    private static AnimationClip Read(BinaryReader from)
    {
        float length = from.ReadSingle();
        if (!float.IsFinite(length) || length < 0f)
            throw new InvalidDataException("The clip's length is not a duration.");
        List<ClipTrack> tracks = [];
        for (int left = from.ReadCount(); left > 0; left--)
        {
            TrackTarget target = new(from.ReadString(), (TrackKind)from.ReadByte(), from.ReadString());
            tracks.Add(new(target, (Interpolation)from.ReadByte(), from.ReadArray<float>(), from.ReadArray<Float4>()));
        }
        List<AnimationEvent> events = [];
        for (int left = from.ReadCount(); left > 0; left--)
            events.Add(new(from.ReadSingle(), from.ReadString(), ContentValue.Read(from, 0).Data));
        AnimationClip clip = new() { Length = length, Events = [.. events] };
        clip.SetTracks(tracks);
        return clip;
    }
}
