using System.IO.Compression;
using VQ.Manager;
using VQEngine.Engine.Event.System;

namespace VQ.IO;

/// <summary>Unpacks archives on worker threads and in memory.</summary>
public static partial class VQ_Zip
{
    private const int GzipStep = 1048576;

    /// <summary>
    /// Unpacks several archives side by side, as many as the worker pool has places. In a running program all callbacks
    /// come on the main thread.
    /// </summary>
    /// <param name="progress">Gets the part of the archives that have ended, well or not; 1 comes last.</param>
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
                Action tell;
                try
                {
                    int code = Native_Zip.UnZip(zip, outBaseDir, null, overwrite, allUpdateFlieList);
                    tell =
                        code == Native_Zip.Success
                            ? () => succeed?.Invoke(zip)
                            : () => Fail(zip, "Game_Update_AsyncUnZip_failureCode", code);
                }
                catch (Exception error)
                {
                    tell = () => Fail(zip, "Game_Update_AsyncUnZip", error);
                }
                loom.QueueOnMainThread(tell);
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

    /// <summary>
    /// Without frames there is no main thread to come back to: everything is overwritten, and only the progress is
    /// told.
    /// </summary>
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

    /// <summary>Reads an archive in memory on a worker thread. One buffer is read by one caller at a time.</summary>
    /// <param name="call">
    /// Gets each entry's name and content, which lives until it returns. On the worker's thread, like the end.
    /// </param>
    public static void AsyncUnZip(byte[] zipBuffer, Action<string, MemoryStream> call, Action? finishCall) =>
        VQ_LoomManager
            .GetInstance()
            .RunAsync(() =>
            {
                lock (zipBuffer)
                {
                    UnZip(zipBuffer, call);
                    finishCall?.Invoke();
                }
            });

    public static void UnZip(byte[] zipBuffer, Action<string, MemoryStream> call) =>
        UnZip(new MemoryStream(zipBuffer), call);

    public static void UnZip(Stream inputStream, Action<string, MemoryStream> call)
    {
        using ZipArchive archive = ZipFolder.Open(inputStream);
        foreach (ZipArchiveEntry entry in archive.Entries)
        {
            using MemoryStream content = new((int)entry.Length);
            using (Stream from = entry.Open())
                from.CopyTo(content);
            content.Position = 0;
            call(entry.FullName, content);
        }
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
