using System.Collections;
using System.Text;
using VQ.IO;

namespace VQ.TCP;

/// <summary>
/// Collects a report of dispatched messages in memory, and writes it to a file in the working folder.
/// </summary>
public class GameSocketProfiler : VQ_Singleton<GameSocketProfiler>
{
    private const string FileName = "GameSocketProfiler.log";

    private readonly StringBuilder report = new();

    public void Begin(ICollection collection) => report.Append($"{collection.Count}\n");

    public void Add(WaitProcTypeE type, int number, float time) => report.Append($"\t{time:N2}\t{type}\t{number}\n");

    public void End() => report.Append("\n\n\n");

    public void Finish()
    {
        if (report.Length > 0)
            VQ_File.WriteAllText(FileName, report.ToString());
        report.Clear();
    }
}
