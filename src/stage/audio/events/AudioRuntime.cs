using Stage;
using Stage.Audio;
using Stage.Profiling;

namespace StageAudio;

/// <summary>Holds the loaded banks and the instances of their events. Main thread only.</summary>
public sealed class AudioRuntime
{
    /// <summary>The folder of the bank files, inside the packaged files and inside the downloaded data.</summary>
    public const string BankSubFolder = "Audio";

    public readonly record struct LoadedBank(Bank Bank, int References);

    private readonly List<Bank> banks = [];
    private readonly Dictionary<string, EventDescription> events = [];
    private readonly List<EventInstance> instances = [];
    private long peakMemory;

    internal AudioRuntime(Mixer mixer) => Mixer = mixer;

    public static AudioRuntime Current => StageHost.Current.Audio.Events;

    /// <summary>
    /// The banks that were registered, by their name with ".bank". Whoever loads them counts the references.
    /// </summary>
    public Dictionary<string, LoadedBank> LoadedBanks { get; } = [];

    /// <summary>The number of loads that have begun and have not been registered yet.</summary>
    public int LoadingBankCount { get; set; }
    public IReadOnlyList<Bank> Banks => banks;

    /// <summary>Silences all events, which keep running. Audio sources and videos are not affected.</summary>
    public bool IsMuted { get; set; }

    /// <summary>Counts instances until they are both released and stopped.</summary>
    public int InstanceCount => instances.Count;

    /// <summary>The bytes that the loaded banks occupy.</summary>
    public long CurrentMemory => banks.Sum(bank => bank.MemoryBytes);
    public long PeakMemory => Math.Max(peakMemory, CurrentMemory);

    internal Mixer Mixer { get; }

    /// <summary>Picks sounds and pitches. A stepped host always uses the same seed.</summary>
    internal Random Random => field ??= StageHost.Current.Clock.Step is null ? new() : new(1);

    public BankLoadResult LoadBankMemory(byte[] bytes, out Bank? bank)
    {
        Bank? read = Bank.Read(bytes);
        bank = null;
        if (read is null)
            return BankLoadResult.Damaged;
        if (banks.Exists(other => other.Path == read.Path))
            return BankLoadResult.AlreadyLoaded;
        banks.Add(bank = read);
        foreach (EventDescription description in bank.Events)
            events.TryAdd(description.Path, description);
        return BankLoadResult.Ok;
    }

    public BankLoadResult LoadBankFile(string path, out Bank? bank)
    {
        using var _ = SlowFrames.Measure("bank", Path.GetFileName(path));
        try
        {
            return LoadBankMemory(File.ReadAllBytes(path), out bank);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            bank = null;
            return BankLoadResult.Unreadable;
        }
    }

    /// <summary>Completes a load: a new bank enters <see cref="LoadedBanks"/> with one reference.</summary>
    /// <exception cref="BankLoadException">The load failed.</exception>
    public void RegisterLoadedBank(string name, string path, Bank? bank, BankLoadResult result, bool loadSamples)
    {
        LoadingBankCount--;
        if (result == BankLoadResult.AlreadyLoaded)
        {
            DebugLog.Warn($"The bank {path} is already loaded under another name.");
            return;
        }
        if (bank is null)
        {
            DamagedFile.Report(path);
            throw new BankLoadException(path, result);
        }
        LoadedBanks[name] = new(bank, 1);
        if (loadSamples)
            bank.LoadSampleData();
    }

    /// <summary>Stops and invalidates all instances of the bank's events, and frees its sounds.</summary>
    public void Unload(Bank bank)
    {
        peakMemory = PeakMemory;
        banks.Remove(bank);
        bank.Unload();
        foreach (EventInstance instance in instances)
            instance.DiscardIfUnloaded();
        events.Clear();
        foreach (EventDescription description in banks.SelectMany(other => other.Events))
            events.TryAdd(description.Path, description);
    }

    /// <summary>Returns null if no loaded bank has this event.</summary>
    public EventDescription? GetEventDescription(string? path) => events.GetValueOrDefault(path ?? "");

    /// <summary>Returns an invalid instance if no loaded bank has this event.</summary>
    public EventInstance CreateInstance(string? path)
    {
        if (GetEventDescription(path) is not { } description)
            return EventInstance.Invalid;
        instances.Add(new(this, description));
        return instances[^1];
    }

    internal void UpdateVoices()
    {
        foreach (EventInstance instance in instances)
            instance.UpdateVoices();
    }

    /// <summary>Raises this frame's notifications and drops the instances that are released and stopped.</summary>
    internal void CollectEnded()
    {
        // Handlers may create instances, which are appended and wait for the next frame.
        for (int i = 0, count = instances.Count; i < count; i++)
            instances[i].Notify();
        instances.RemoveAll(static instance => instance.DiscardIfFinished());
    }
}
