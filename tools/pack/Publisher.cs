using System.Globalization;
using Packer;
using Stage;
using VQ.IO;
using VQ.Manager;
using YamlDotNet.Serialization;
using Version = VQ.Manager.Version;

namespace Pack;

/// <summary>Writes what a content server serves: for each update the files that are new in it, the lists that name them, and the settings that
/// tell clients how new the content is. Clients may fetch all the time: a file stands before the list that names it, and the settings come last.</summary>
internal sealed class Publisher
{
    private const string Platform = "Android", Extension = "yaml";
    private const long LargestInZip = 4 << 20, LargestZip = 64 << 20;

    /// <summary>What an installed program keeps to itself: its list of files, and where it finds its servers.</summary>
    private static readonly string[] Package = ["files.txt", "Config/Application.ini"];

    private readonly string server, root, packageVersion;
    private readonly int number;

    /// <param name="version">The installed package's version, and the update's number behind its last dot.</param>
    private Publisher(string server, string version)
    {
        int dot = version.LastIndexOf('.');
        if (dot < 1 || !int.TryParse(version.AsSpan(dot + 1), NumberStyles.None, CultureInfo.InvariantCulture, out number))
            throw new ArgumentException($"\"{version}\" is no version. 1.0.0.2 is the second update for the package 1.0.0; 1.0.0.0 says that there is none.");
        (this.server, packageVersion) = (server, version[..dot]);
        root = $"{server}/{packageVersion}/{Platform}";
    }

    /// <param name="below">Sources of the installed package. What it has already is not published.</param>
    /// <returns>What is wrong with the sources.</returns>
    public static IReadOnlyList<SourceError> Publish(string[] below, string[] sources, string server, string version)
    {
        Publisher publisher = new(server, version);
        string work = Directory.CreateTempSubdirectory("publish-").FullName;
        try
        {
            IReadOnlyList<SourceError> errors = ContentPacker.Pack(below, work + "/package");
            if (errors.Count == 0) errors = ContentPacker.Pack(sources, work + "/all");
            if (errors.Count == 0) publisher.Write(work + "/all/files", ReadList(work + "/package/files/files.txt"), ReadList(work + "/all/files/files.txt"));
            return errors;
        }
        finally { Directory.Delete(work, true); }
    }

    private static List<VQ_DownloadFileData> ReadList(string path)
    {
        if (!File.Exists(path)) return [];
        VQ_DownloadHelper.TryParseUpdateToDataMap(File.ReadAllText(path).Split('\n'), 0, -1, out List<VQ_DownloadFileData> files);
        return files;
    }

    private void Write(string folder, List<VQ_DownloadFileData> package, List<VQ_DownloadFileData> all)
    {
        if (number > 0)
        {
            string before = number == 1 ? "" : File.Exists(ListOf(number - 1)) ? File.ReadAllText(ListOf(number - 1)) : throw new ArgumentException($"Update {number - 1} of {packageVersion} has not been published yet.");
            Dictionary<string, string> known = package.Concat(ReadPublished(before)).GroupBy(data => data.name).ToDictionary(same => same.Key, same => same.Last().md5);
            List<VQ_DownloadFileData> fresh = all.FindAll(data => !Package.Contains(data.name) && known.GetValueOrDefault(data.name) != data.md5);
            string target = $"{root}/{number}";
            if (Directory.Exists(target)) Directory.Delete(target, true);
            List<VQ_DownloadFileData> listed = number == 1 ? ZipSmallFiles(folder, target, fresh) : fresh;
            foreach (VQ_DownloadFileData data in listed.Intersect(fresh))
            {
                Directory.CreateDirectory(Path.GetDirectoryName($"{target}/{data.name}")!);
                File.Copy($"{folder}/{data.name}", $"{target}/{data.name}");
            }
            if (number == 1) WholeFile.Write($"{target}/contents.txt", string.Concat(fresh.Select(data => data.GetInfo(-1) + "\n")));
            string list = $"#version{packageVersion}.{number}\n{string.Concat(listed.Select(data => data.GetInfo(-1) + "\n"))}{before}";
            WholeFile.Write($"{root}/1/SubUpdate.txt", $"#version{packageVersion}.1\n");
            WholeFile.Write(ListOf(number) + ".bak", list);
            WholeFile.Write(ListOf(number), list);
        }
        WriteSettings();
    }

    private string ListOf(int update) => $"{root}/{update}/update.txt";

    /// <summary>Files of earlier updates, oldest first; those inside the first update's archives too.</summary>
    private List<VQ_DownloadFileData> ReadPublished(string list)
    {
        VQ_DownloadHelper.TryParseUpdateToDataMap(list.Split('\n'), 1, -1, out List<VQ_DownloadFileData> files);
        return [.. ReadList($"{root}/1/contents.txt"), .. files];
    }

    /// <summary>The first update brings many files at once; the small ones travel together. In the part of an archive's name behind the slash, "0_"
    /// says that it spares what later updates have brought.</summary>
    private static List<VQ_DownloadFileData> ZipSmallFiles(string folder, string target, List<VQ_DownloadFileData> files)
    {
        List<VQ_DownloadFileData> small = files.FindAll(data => data.size <= LargestInZip && data.extersion is not ("stage3d" or "zip")), listed = [.. files.Except(small)];
        for (int zip = 1; small.Count > 0; zip++)
        {
            long size = 0;
            int count = small.TakeWhile(data => (size += data.size) <= LargestZip).Count();
            string name = $"Res/0_{zip}.zip", path = $"{target}/{name}";
            VQ_Zip.Zip(path, folder, small.Take(count).Select(data => $"{folder}/{data.name}"), 6);
            small.RemoveRange(0, count);
            listed.Add(new() { name = name, md5 = Md5Checker.GetMD5(path), size = new FileInfo(path).Length, batch = 1, extersion = "zip" });
        }
        return listed;
    }

    /// <summary>Settings that were changed by hand stay.</summary>
    private void WriteSettings()
    {
        string file = $"{server}/config/Application.{Extension}", switches = $"{server}/config/Application_NFT.{Extension}";
        VersionInfo info = Read<VersionInfo>(file);
        info.General ??= new()
        {
            HttpTimeout = 10, HttpReadWriteTimeoutTimeout = 10, DownTryAgainRetryTime = 3, HandleMessageMultiple = 1, WaitReplySeqListCount = 20, WaitReplyTimeOut = 60,
            CDNS = ["http://this-server"], // the server puts its own address here
        };
        info.Versions ??= [];
        if (!info.Versions.TryGetValue(packageVersion, out Version? version)) info.Versions[packageVersion] = version = new() { Name = packageVersion, RemotRootPath = packageVersion, IsRedirect = true };
        version.PlatformInfos ??= [];
        PlatformInfo? platform = version.PlatformInfos.Find(one => one.Name == Platform);
        if (platform is null) version.PlatformInfos.Add(platform = new() { Name = Platform, HotCount = 1 });
        platform.HotNumber = number;

        NFTVersionInfo named = Read<NFTVersionInfo>(switches);
        (named.Versions ??= []).TryAdd(packageVersion, new() { Name = packageVersion });
        Save(switches, named);
        Save(file, info);
    }

    private static T Read<T>(string path) where T : class, new() => File.Exists(path) ? new DeserializerBuilder().Build().Deserialize<T?>(File.ReadAllText(path)) ?? new() : new();

    private static void Save(string path, object settings) =>
        WholeFile.Write(path, new SerializerBuilder().ConfigureDefaultValuesHandling(DefaultValuesHandling.OmitNull).Build().Serialize(settings));
}
