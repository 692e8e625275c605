using System.Runtime.InteropServices;

namespace Stage;

internal static class ObjectLists
{
    /// <summary>
    /// Removes an object by reference. The search starts at the end, since the newest objects tend to go first.
    /// </summary>
    public static bool RemoveSame<T>(this List<T> list, T item)
        where T : StageObject
    {
        Span<T> items = CollectionsMarshal.AsSpan(list);
        int place = items.Length - 1;
        while (place >= 0 && !ReferenceEquals(items[place], item))
            place--;
        if (place >= 0)
            list.RemoveAt(place);
        return place >= 0;
    }
}
