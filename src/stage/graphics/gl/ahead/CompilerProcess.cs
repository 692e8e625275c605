using System.ComponentModel;
using System.Diagnostics;
using System.Runtime.InteropServices;

namespace Stage.Graphics.Gl;

/// <summary>
/// The process of a <see cref="DrawCompiler"/>, which may crash without harm to the game. It ends with the thread that
/// has created it, and takes over that thread's priority.
/// </summary>
internal sealed class CompilerProcess : IDisposable
{
    private readonly Process process;
    private readonly BinaryWriter requests;
    private readonly BinaryReader answers;
    private readonly HashSet<ShaderText> sent = [];

    /// <exception cref="IOException">The program cannot be started.</exception>
    public CompilerProcess(string content)
    {
        string program = Path.ChangeExtension(typeof(DrawCompiler).Assembly.Location, null);
        ProcessStartInfo start = new(program, [content])
        {
            RedirectStandardInput = true,
            RedirectStandardOutput = true,
            RedirectStandardError = true,
            // The runtime that the game runs on, which need not be the installed one.
            Environment = { ["DOTNET_ROOT"] = Path.GetFullPath("../../..", RuntimeEnvironment.GetRuntimeDirectory()) },
        };
        try
        {
            process = Process.Start(start)!;
        }
        catch (Win32Exception error)
        {
            throw new IOException(error.Message, error);
        }
        process.StandardError.Dispose(); // Nobody needs what the driver says there.
        requests = new(process.StandardInput.BaseStream);
        answers = new(process.StandardOutput.BaseStream);
    }

    /// <param name="line">The draw as its list has it.</param>
    /// <exception cref="IOException">The process has ended.</exception>
    public void Send(int id, string line, ShaderText shader)
    {
        requests.Write(id);
        requests.Write(line);
        bool isNew = sent.Add(shader);
        requests.Write(isNew);
        if (isNew)
        {
            using MemoryStream bytes = new();
            Assets.ShaderFile.Write(new(bytes), shader.Code, shader.Includes);
            requests.Write(Path.ChangeExtension(shader.File, null));
            requests.Write((int)bytes.Length);
            requests.Write(bytes.GetBuffer(), 0, (int)bytes.Length);
        }
        requests.Flush();
    }

    /// <summary>Waits for the next answer. Draws are not answered in the order in which they were sent.</summary>
    /// <exception cref="IOException">The process has ended.</exception>
    public (int Id, CompiledDraw Result) Receive() => (answers.ReadInt32(), (CompiledDraw)answers.ReadByte());

    public void Dispose()
    {
        process.Kill();
        process.Dispose();
    }
}
