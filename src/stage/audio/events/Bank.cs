using System.Security.Cryptography;
using Stage.Audio;
using Stage.Content;

namespace StageAudio;

/// <summary>
/// A set of events and the sounds they play. A bank file holds a signature, a checksum of the rest, the bank's name,
/// its sounds and its events.
/// </summary>
public sealed class Bank
{
    public const string Extension = ".bank";
    public const string EventPrefix = "event:/";

    private readonly Dictionary<string, Sound> sounds = [];

    private Bank(BinaryReader from)
    {
        Path = "bank:/" + from.ReadString();
        for (int left = from.ReadCount(); left > 0; left--)
        {
            string name = from.ReadString();
            sounds[name] = Sound.Read(name, from);
        }
        foreach (var (name, written) in ContentRecord.Read(from))
            Events.Add(new(EventPrefix + name, new(written, FindSound)));
    }

    /// <summary>
    /// For example "bank:/Town.bank". It is stored in the file, so it does not depend on the file's name.
    /// </summary>
    public string Path { get; }

    internal List<EventDescription> Events { get; } = [];
    internal long MemoryBytes => sounds.Values.Sum(sound => sound.MemoryBytes);

    private static ReadOnlySpan<byte> Signature => "BANK1"u8;

    /// <summary>Decodes all sounds now rather than when they first play.</summary>
    public void LoadSampleData() => Events.ForEach(one => one.LoadSampleData());

    internal void Unload()
    {
        Events.ForEach(one => one.Definition = null);
        sounds.Clear();
    }

    private Sound FindSound(ContentValue name) =>
        sounds.GetValueOrDefault(name.Data as string ?? "") ?? throw new ContentException("A sound is missing.");

    /// <summary>Returns null if the bytes are not an intact bank.</summary>
    internal static Bank? Read(byte[] bytes)
    {
        int header = Signature.Length + MD5.HashSizeInBytes;
        if (bytes.Length < header || !bytes.AsSpan().StartsWith(Signature))
            return null;
        if (!bytes.AsSpan(Signature.Length..header).SequenceEqual(MD5.HashData(bytes.AsSpan(header))))
            return null;
        try
        {
            return new(new BinaryReader(new MemoryStream(bytes, header, bytes.Length - header)));
        }
        catch (Exception error)
            when (error is IOException or InvalidDataException or FormatException or ContentException)
        {
            return null;
        }
    }

    internal static byte[] Write(string name, IReadOnlyCollection<Sound> sounds, ContentRecord events)
    {
        using MemoryStream body = new();
        BinaryWriter to = new(body);
        to.Write(name);
        to.Write7BitEncodedInt(sounds.Count);
        foreach (Sound sound in sounds)
        {
            to.Write(sound.Name);
            sound.Write(to);
        }
        events.Write(to);
        byte[] bytes = body.ToArray();
        return [.. Signature, .. MD5.HashData(bytes), .. bytes];
    }
}
