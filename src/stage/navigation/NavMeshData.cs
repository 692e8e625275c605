using System.Buffers.Binary;
using Stage.Assets;

namespace Stage.Navigation;

/// <summary>A baked navigation mesh in world coordinates. A <see cref="NavSurface"/> brings it into a scene.</summary>
public sealed class NavMeshData : StageObject
{
    /// <summary>The file starts with this mark, its own length and a checksum of the rest, four bytes each.</summary>
    private static ReadOnlySpan<byte> Magic => "NAV1"u8;
    private const int HeaderSize = 12;

    internal NavMeshData(NavFloors floors, int agentTypeId)
    {
        Graph = new(floors);
        AgentTypeId = agentTypeId;
    }

    public int AgentTypeId { get; }

    internal NavGraph Graph { get; }

    internal override NavMeshData Copy() => new(Graph.Floors, AgentTypeId) { Name = Name };

    /// <summary>The file that the asset is packed as, and that <see cref="PathFinding.LoadNavData"/> takes.</summary>
    public byte[] ToBytes()
    {
        using MemoryStream stream = new();
        using BinaryWriter to = new(stream);
        to.Write(Magic);
        to.Write(0L);
        to.Write(AgentTypeId);
        to.WriteValue(Graph.Grid);
        to.WriteArray(Graph.Floors.Runs);
        to.WriteArray(Graph.Floors.Levels);
        to.Flush();
        byte[] bytes = stream.ToArray();
        BinaryPrimitives.WriteInt32LittleEndian(bytes.AsSpan(4), bytes.Length);
        BinaryPrimitives.WriteUInt32LittleEndian(bytes.AsSpan(8), Checksum(bytes.AsSpan(HeaderSize)));
        return bytes;
    }

    /// <summary>The mesh's triangles in world space, three corners each, for drawing it.</summary>
    public Vector3[] GetTriangles() =>
        [
            .. Enumerable
                .Range(0, 3 * Graph.TriangleCount)
                .Select(edge => Graph.Locate(edge / 3, Graph.Start(edge)).Position),
        ];

    /// <exception cref="InvalidDataException">The file is cut short or damaged.</exception>
    [AssetLoader]
    internal static NavMeshData Load(string name, byte[] bytes)
    {
        if (bytes.Length < HeaderSize || !bytes.AsSpan().StartsWith(Magic))
            throw new InvalidDataException("This is no navigation mesh.");
        int length = BinaryPrimitives.ReadInt32LittleEndian(bytes.AsSpan(4));
        if (length < HeaderSize || length > bytes.Length)
            throw new InvalidDataException($"The navigation mesh has {bytes.Length} of its {length} bytes.");
        if (BinaryPrimitives.ReadUInt32LittleEndian(bytes.AsSpan(8)) != Checksum(bytes.AsSpan(HeaderSize..length)))
            throw new InvalidDataException("The navigation mesh does not match its checksum.");
        try
        {
            BinaryReader from = new(new MemoryStream(bytes, HeaderSize, length - HeaderSize));
            int agentTypeId = from.ReadInt32();
            NavFloors floors = new(from.ReadValue<NavGrid>(), from.ReadArray<FloorRun>(), from.ReadArray<ushort>());
            return new(floors, agentTypeId) { Name = name };
        }
        catch (Exception error) when (error is IOException or FormatException)
        {
            throw new InvalidDataException($"The navigation mesh is damaged. {error.Message}");
        }
    }

    private static uint Checksum(ReadOnlySpan<byte> bytes)
    {
        uint crc = uint.MaxValue;
        foreach (byte value in bytes)
            crc = System.Numerics.BitOperations.Crc32C(crc, value);
        return ~crc;
    }
}
