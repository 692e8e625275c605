using System.Collections.Concurrent;
using System.Reflection;

namespace Stage.Assets;

/// <summary>
/// Marks the static method <c>(string name, byte[] bytes)</c> that makes an asset of its class from packed bytes. It
/// runs on any thread; authored fields are set afterwards on the main thread. It reports damage as
/// <see cref="InvalidDataException"/>. A class that is only its authored fields needs no loader.
/// </summary>
[AttributeUsage(AttributeTargets.Method)]
public sealed class AssetLoaderAttribute : Attribute
{
    [PerProcess]
    private static readonly ConcurrentDictionary<Type, Func<string, byte[], StageObject>?> Loaders = new();

    /// <summary>Returns null for a class without a loader.</summary>
    internal static StageObject? Load(Type type, string name, byte[] bytes) =>
        Loaders.GetOrAdd(type, Find)?.Invoke(name, bytes);

    private static Func<string, byte[], StageObject>? Find(Type type) =>
        type.GetMethods(BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic)
            .FirstOrDefault(method => method.IsDefined(typeof(AssetLoaderAttribute)))
            ?.CreateDelegate<Func<string, byte[], StageObject>>();
}
