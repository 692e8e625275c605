/*
 * Forwards each call, with its fallback, to the settings store of the current host. The store is
 * looked up again on each access and not kept here, so when StageHost.Current changes, the next
 * call works on the new host's settings.
 */
namespace Stage;

/// <summary>Static access to the current host's stored settings, for scripts and the client.</summary>
public class StoredSettings
{
    private static SettingsStore Store => StageHost.Current.Settings;

    public static bool HasKey(string key) => Store.Has(key);

    public static int GetInt(string key, int fallback = 0) => Store.GetInt(key, fallback);

    public static float GetFloat(string key, float fallback = 0f) => Store.GetFloat(key, fallback);

    public static string GetString(string key, string fallback = "") => Store.GetString(key, fallback);

    /// <summary>
    /// Goes to the store under the key alone; writing to storage is left to the store and Save.
    /// </summary>
    public static void SetInt(string key, int value) => Store.SetInt(key, value);

    public static void SetFloat(string key, float value) => Store.SetFloat(key, value);

    public static void SetString(string key, string value) => Store.SetString(key, value);

    public static void DeleteKey(string key) => Store.Delete(key);

    public static void DeleteAll() => Store.DeleteAll();

    public static void Save() => Store.Save();
}
