using System.Collections;
using LuaRuntime;
using Stage.Content;
using VQEngine.Engine.Event.System;
using VQEngine.Logger;

namespace AppFrame;

/// <summary>
/// Reads script files for the runtime: out of the script archives that were added, one for each folder of scripts, or
/// from loose files while <see cref="beZip"/> is off.
/// </summary>
public class LuaLoader : LuaFileUtils
{
    private readonly List<string> searchPaths = [];
    private readonly Dictionary<string, AssetArchive?> zipMap = [];

    public bool beZip { get; set; } = true;
    public ResourceManager? resMgr => ApplicationFrame.GetManager<ResourceManager>("ResourceManager");

    public LuaLoader() => instance = this;

    /// <summary>Adds a folder in which loose script files are searched.</summary>
    public void AddSearchPath(string folder) => searchPaths.Add(folder + "/?.lua");

    public void AddSearchBundle(string key, AssetArchive archive) => zipMap[key] = archive;

    /// <summary>Returns the lookup key of an archive: "lua/x64/lua_logic.stage3d" becomes "lua_logic".</summary>
    private static string KeyOf(string name) =>
        name.Replace(AppConst.X64_X86_Path + "/", "").Replace(AppConst.ExtName, "").ToLowerInvariant();

    public void AddBundle(string name)
    {
        ReleaseBundle(KeyOf(name));
        string own = Util.DataPath + name;
        string packaged = Util.AppContentPath() + name;
        bool isDownloaded = File.Exists(own);
        DebugLog.Routine(
            RoutineErrors.BundleAdded + (isDownloaded ? "Exists url:" + own : "not Exists url:" + packaged)
        );
        Keep(
            name,
            isDownloaded ? AssetArchive.LoadFromMemory(ReadDownloaded(own), own) : AssetArchive.LoadFromFile(packaged)
        );
    }

    /// <summary>
    /// The copy in the data folder is read whole before it is opened, so that an update can replace the file meanwhile.
    /// </summary>
    public IEnumerator AddBundleAsync(string name)
    {
        ReleaseBundle(KeyOf(name));
        string own = Util.DataPath + name;
        string packaged = Util.AppContentPath() + name;
        bool isDownloaded = File.Exists(own);
        DebugLog.Routine(
            RoutineErrors.BundleAddedAsync + (isDownloaded ? "Exists url" + own : "Not Exists url" + packaged)
        );
        PendingLoad<AssetArchive?> load = isDownloaded
            ? AssetArchive.LoadFromMemoryAsync(ReadDownloaded(own), own)
            : AssetArchive.LoadFromFileAsync(packaged);
        yield return load;
        Keep(name, load.Result);
    }

    /// <summary>An unreadable file is treated like a damaged archive, so the other archives still load.</summary>
    private static byte[] ReadDownloaded(string file)
    {
        try
        {
            return File.ReadAllBytes(file);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            DebugLog.Exception(error);
            return [];
        }
    }

    private void Keep(string name, AssetArchive? archive)
    {
        if (archive != null)
            AddSearchBundle(KeyOf(name), archive);
        else if (File.Exists(Util.DataPath + name))
            DamagedFile.Report(Util.DataPath + name);
    }

    /// <summary>Closes the archive but keeps its key in the table.</summary>
    public void ReleaseBundle(string key)
    {
        if (!zipMap.TryGetValue(key, out AssetArchive? archive))
            return;
        if (archive != null)
            archive.Unload(true);
        zipMap[key] = null;
    }

    public bool LuaBundleIsLoaded(string key) => zipMap.ContainsKey(key);

    public override byte[]? ReadFile(string fileName) => beZip ? ReadZipFile(fileName) : ReadLooseFile(fileName);

    private byte[]? ReadLooseFile(string fileName)
    {
        string bare = fileName.EndsWith(".lua", StringComparison.Ordinal) ? fileName[..^4] : fileName;
        string? file = searchPaths.Select(pattern => pattern.Replace("?", bare)).FirstOrDefault(File.Exists);
        return file is null ? null : File.ReadAllBytes(file);
    }

    /// <summary>
    /// "Logic/GameMain" is the text asset "GameMain.lua.bytes" in the archive "lua_logic". Scripts outside any folder
    /// are in the archive "lua".
    /// </summary>
    public byte[]? ReadZipFile(string fileName)
    {
        string key = "lua";
        string name = fileName;
        int cut = fileName.LastIndexOf('/');
        if (cut > 0)
        {
            key = "lua_" + fileName[..cut].ToLowerInvariant().Replace('/', '_');
            name = fileName[(cut + 1)..];
        }
        if (!name.EndsWith(".lua", StringComparison.Ordinal))
            name += ".lua";
        name += ".bytes";

        AssetArchive? archive = zipMap.GetValueOrDefault(key);
        TextAsset? asset = archive == null ? null : archive.LoadAsset<TextAsset>(name);
        if (asset == null)
        {
            string own = $"{Util.DataPath}{AppConst.X64_X86_Path}/{key}{AppConst.ExtName}";
            if (archive != null && archive.Contains(name) && File.Exists(own))
                DamagedFile.Report(own);
            return null;
        }
        try
        {
            return VQ_Base.LuaDecode(asset.Bytes);
        }
        catch (Exception error)
        {
            VQ_EventMessage
                .NewEventMessage()
                .SetDataAutoFire(VQ_EvnetTypeE.LogCustomEventDot, $"{name} => {error}", "LuaException");
            return null;
        }
        finally
        {
            PackagedResources.UnloadAsset(asset);
        }
    }
}
