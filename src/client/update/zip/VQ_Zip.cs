using System.IO.Compression;
using System.IO.Hashing;
using VQ.Manager;
using VQEngine.Engine.Event.System;

namespace VQ.IO;

/// <summary>Unpacks archives on worker threads and in memory.</summary>
public static partial class VQ_Zip
{
    private const int GzipStep = 1048576;

    /// <summary>
    /// Extracts several archives in parallel on the worker pool. While a host is running, all callbacks run on the main
    /// thread, and an archive that succeeded is safely stored on the disk.
    /// </summary>
    /// <param name="progress">
    /// Called with the fraction of archives that have succeeded or failed. The last call passes 1.
    /// </param>
    public static void AsyncUnZip(
        string[] zipFileNames,
        string outBaseDir,
        Action<float>? progress,
        Action<string>? succeed,
        Action<string>? failure,
        bool overwrite,
        ICollection<string>? allUpdateFlieList
    )
    {
        if (!StageHost.IsRunning)
        {
            UnZipForTool(zipFileNames, outBaseDir, progress);
            return;
        }
        VQ_LoomManager loom = VQ_LoomManager.GetInstance();
        int count = 0;
        PoolWork.Share(
            zipFileNames,
            zip =>
            {
                Action notify;
                try
                {
                    int code = Native_Zip.UnZip(zip, outBaseDir, null, overwrite, allUpdateFlieList);
                    if (code == Native_Zip.Success)
                        WholeFile.Flush(outBaseDir);
                    notify =
                        code == Native_Zip.Success
                            ? () => succeed?.Invoke(zip)
                            : () => Fail(zip, "Game_Update_AsyncUnZip_failureCode", code);
                }
                catch (Exception error)
                {
                    notify = () => Fail(zip, "Game_Update_AsyncUnZip", error);
                }
                loom.QueueOnMainThread(notify);
                loom.QueueOnMainThread(() => progress?.Invoke((float)++count / zipFileNames.Length));
            }
        );

        void Fail(string zip, string actId, object why)
        {
            if (failure is null)
                return;
            DebugLog.Guard(() =>
                VQ_EventMessage
                    .NewEventMessage()
                    .SetDataAutoFire(VQ_EvnetTypeE.LogCustomEventDot, $"{zip} => {why}", actId)
            );
            failure(zip);
        }
    }

    /// <summary>For tools, which have no main loop: overwrites everything and reports only the progress.</summary>
    private static void UnZipForTool(string[] zipFileNames, string outBaseDir, Action<float>? progress)
    {
        int count = 0;
        foreach (string zip in zipFileNames)
            Task.Run(() =>
            {
                try
                {
                    Native_Zip.UnZip(zip, outBaseDir, null, true, null);
                }
                catch (Exception error)
                {
                    DebugLog.Error("Zip " + error);
                }
                progress?.Invoke((float)Interlocked.Increment(ref count) / zipFileNames.Length);
            });
    }

    /// <summary>Reads an archive in memory on a worker thread. Calls for the same buffer run one at a time.</summary>
    /// <param name="call">
    /// Called on the worker thread with each entry's name and content. The content is valid only during the call.
    /// </param>
    /// <param name="failure">Called on the worker thread with the reason, in place of logging the exception.</param>
    public static void AsyncUnZip(
        byte[] zipBuffer,
        Action<string, MemoryStream> call,
        Action? finishCall,
        Action<string>? failure = null
    ) =>
        VQ_LoomManager
            .GetInstance()
            .RunAsync(() =>
            {
                lock (zipBuffer)
                    try
                    {
                        UnZip(zipBuffer, call);
                        finishCall?.Invoke();
                    }
                    catch (Exception error) when (failure is not null)
                    {
                        failure(error.Message);
                    }
            });

    public static void UnZip(byte[] zipBuffer, Action<string, MemoryStream> call) =>
        UnZip(new MemoryStream(zipBuffer), call);

    public static void UnZip(Stream inputStream, Action<string, MemoryStream> call)
    {
        using ZipArchive archive = ZipFolder.Open(inputStream);
        foreach (ZipArchiveEntry entry in archive.Entries)
            try
            {
                using MemoryStream content = ReadEntry(entry);
                call(entry.FullName, content);
            }
            catch (Exception error)
            {
                throw new InvalidDataException($"Entry \"{entry.FullName}\": {error.Message}", error);
            }
    }

    private static MemoryStream ReadEntry(ZipArchiveEntry entry)
    {
        // The stated length of a damaged entry may be anything, so it only decides the first allocation.
        MemoryStream content = new((int)Math.Clamp(entry.Length, 0, GzipStep));
        using (Stream from = entry.Open())
            from.CopyTo(content);
        // .NET reads the checksum, but does not check it.
        if (Crc32.HashToUInt32(content.GetBuffer().AsSpan(0, (int)content.Length)) != entry.Crc32)
            throw new InvalidDataException("The checksum is wrong.");
        content.Position = 0;
        return content;
    }

    public static byte[]? CompressBytes(byte[]? buf)
    {
        if (buf is null)
            return null;
        using MemoryStream packed = new();
        using (GZipStream gzip = new(packed, CompressionMode.Compress))
            gzip.Write(buf);
        return packed.ToArray();
    }

    public static byte[]? DecompressBytes(byte[]? data)
    {
        if (data is null)
            return null;
        using GZipStream gzip = new(new MemoryStream(data), CompressionMode.Decompress);
        using MemoryStream content = new();
        gzip.CopyTo(content, GzipStep);
        return content.ToArray();
    }
}
