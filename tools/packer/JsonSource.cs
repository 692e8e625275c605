using System.Text;
using System.Text.Json;
using Stage.Content;

namespace Packer;

/// <summary>Reads a JSON file as content that remembers its lines. Comments and trailing commas are fine.</summary>
internal static class JsonSource
{
    public static ContentValue Parse(byte[] json)
    {
        if (json.AsSpan().StartsWith(Encoding.UTF8.Preamble))
            json = json[Encoding.UTF8.Preamble.Length..];
        Utf8JsonReader reader = new(
            json,
            new JsonReaderOptions { CommentHandling = JsonCommentHandling.Skip, AllowTrailingCommas = true }
        );
        LineCounter lines = new(json);
        try
        {
            reader.Read();
            ContentValue value = Read(ref reader, lines);
            reader.Read(); // what follows the value is an error
            return value;
        }
        catch (JsonException error)
        {
            throw new ContentException(error.Message.Split(" LineNumber")[0], (int)(error.LineNumber ?? 0) + 1);
        }
        catch (InvalidOperationException)
        {
            throw new ContentException("This text is no UTF-8.", lines.At(reader.TokenStartIndex));
        }
    }

    private static ContentValue Read(ref Utf8JsonReader reader, LineCounter lines)
    {
        int line = lines.At(reader.TokenStartIndex);
        switch (reader.TokenType)
        {
            case JsonTokenType.Null:
                return new(null, line);
            case JsonTokenType.True:
                return new(true, line);
            case JsonTokenType.False:
                return new(false, line);
            case JsonTokenType.String:
                return new(reader.GetString(), line);
            case JsonTokenType.Number:
                return new(reader.TryGetInt64(out long whole) ? whole : Real(reader, line), line);
            case JsonTokenType.StartArray:
                List<ContentValue> items = [];
                while (reader.Read() && reader.TokenType != JsonTokenType.EndArray)
                    items.Add(Read(ref reader, lines));
                return new(items.ToArray(), line);
            default:
                ContentRecord record = [];
                while (reader.Read() && reader.TokenType != JsonTokenType.EndObject)
                {
                    string name = reader.GetString()!;
                    if (record.Find(name) is not null)
                        throw new ContentException($"\"{name}\" stands here twice.", lines.At(reader.TokenStartIndex));
                    reader.Read();
                    record.Add((name, Read(ref reader, lines)));
                }
                return new(record, line);
        }
    }

    private static object Real(in Utf8JsonReader reader, int line)
    {
        double number = reader.GetDouble();
        return double.IsFinite(number) ? number : throw new ContentException("This number is too large.", line);
    }

    /// <summary>Converts byte positions to line numbers incrementally, since the reader only moves forward.</summary>
    private sealed class LineCounter(byte[] text)
    {
        private int line = 1;
        private int at;

        public int At(long position)
        {
            for (; at < position; at++)
                if (text[at] == '\n')
                    line++;
            return line;
        }
    }
}
