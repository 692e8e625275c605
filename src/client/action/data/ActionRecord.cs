using ProtoBuf;

/// <summary>
/// The base of the action records, whose fields are generated from "actions.proto". Nested records and lists are never
/// null. Reading a list outside its range returns a default, and writing there does nothing.
/// </summary>
public abstract class ActionRecord<TMessage>
    where TMessage : class
{
    /// <summary>Restores all defaults. Nested records and lists are replaced, not cleared.</summary>
    public abstract void ResetWraper();

    /// <summary>Copies a message. A nested record whose message is absent keeps its values.</summary>
    public abstract void FromPB(TMessage? message);

    public abstract TMessage ToPB();

    /// <summary>Decodes the rest of the stream. Damaged data throws and leaves the record unchanged.</summary>
    public bool FromMemoryStream(MemoryStream stream)
    {
        // Decoding from memory lets the library check a length against the end of the data before it allocates.
        ReadOnlyMemory<byte> bytes = stream.TryGetBuffer(out ArraySegment<byte> buffer) ? buffer : stream.ToArray();
        FromPB(Serializer.Deserialize<TMessage>(bytes[(int)stream.Position..]));
        stream.Position = stream.Length;
        return true;
    }

    /// <summary>Encodes the record into a new stream, positioned at its start.</summary>
    public MemoryStream ToMemoryStream()
    {
        MemoryStream stream = new();
        Serializer.Serialize(stream, ToPB());
        stream.Position = 0;
        return stream;
    }

    private protected static void Refill<TRecord, TElement>(List<TRecord> records, List<TElement> messages)
        where TRecord : ActionRecord<TElement>, new()
        where TElement : class
    {
        records.Clear();
        foreach (TElement message in messages)
        {
            TRecord record = new();
            record.FromPB(message);
            records.Add(record);
        }
    }
}
