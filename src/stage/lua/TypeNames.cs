namespace LuaRuntime;

/// <summary>
/// Types as messages to scripts spell them: dots all the way, and the arguments of generic ones in angle brackets.
/// </summary>
public static class TypeNames
{
    private static readonly Dictionary<Type, string> Keywords = new()
    {
        [typeof(int)] = "int",
        [typeof(uint)] = "uint",
        [typeof(long)] = "long",
        [typeof(ulong)] = "ulong",
        [typeof(short)] = "short",
        [typeof(ushort)] = "ushort",
        [typeof(byte)] = "byte",
        [typeof(sbyte)] = "sbyte",
        [typeof(char)] = "char",
        [typeof(float)] = "float",
        [typeof(double)] = "double",
        [typeof(bool)] = "bool",
        [typeof(string)] = "string",
        [typeof(object)] = "object",
    };

    public static string Of(Type type)
    {
        if (Keywords.TryGetValue(type, out string? keyword))
            return keyword;
        if (type.IsArray)
            return Of(type.GetElementType()!) + "[]";
        string name = (type.FullName ?? type.Name).Split('[')[0].Replace('+', '.');
        if (!type.IsGenericType)
            return name;
        // A nested type of a generic one lists its outer type's arguments too; they all stand at the end.
        string plain = string.Join('.', name.Split('.').Select(part => part.Split('`')[0]));
        return $"{plain}<{string.Join(", ", type.GetGenericArguments().Select(Of))}>";
    }
}
