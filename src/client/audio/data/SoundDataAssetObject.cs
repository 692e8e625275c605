/// <summary>The sound table: which event and which bank each sound name stands for. The packer writes it.</summary>
public class SoundDataAssetObject : AssetObject
{
    public struct SoundData(string soundName, string eventName, string bankName)
    {
        /// <summary>The last segment of the event path, which is the name that callers use.</summary>
        public string SoundName = soundName;
        public string EventName = eventName;
        public string BankName = bankName;
    }

    public struct BankData(string bankName, string bankSize)
    {
        public string BankName = bankName;
        public string BankSize = bankSize;
    }

    public List<SoundData> SoundList = [];

    /// <summary>The event paths of each bank.</summary>
    public Dictionary<string, List<string>> sound2BankDir = [];

    /// <summary>The banks that hold exactly one event.</summary>
    public List<string> Stop2UnloadBankList = [];
    public Dictionary<string, SoundData> AllSound = [];
    public Dictionary<string, string> BanksSize = [];
    public List<BankData> BanksSizeList = [];

    /// <summary>If a sound name or a bank is listed twice, the first entry is used.</summary>
    public override void OnLoad()
    {
        Clear(sound2BankDir);
        Clear(AllSound);
        Clear(BanksSize);
        Clear(Stop2UnloadBankList);
        foreach (SoundData sound in SoundList)
        {
            string bank = sound.BankName ?? "";
            sound2BankDir.TryAdd(bank, []);
            sound2BankDir[bank].Add(sound.EventName);
            AllSound.TryAdd(sound.SoundName ?? "", sound);
        }
        foreach (BankData bank in BanksSizeList)
            BanksSize.TryAdd(bank.BankName ?? "", bank.BankSize);
        Stop2UnloadBankList.AddRange(sound2BankDir.Where(bank => bank.Value.Count == 1).Select(bank => bank.Key));
    }

    public override void OnRelease()
    {
        Clear(SoundList);
        Clear(sound2BankDir);
        Clear(Stop2UnloadBankList);
        Clear(AllSound);
    }

    public override void OnSave()
    {
        Clear(SoundList);
        Clear(AllSound);
        Clear(BanksSizeList);
        foreach (var (bank, paths) in sound2BankDir)
        foreach (string path in paths.Where(path => !string.IsNullOrEmpty(path)))
        {
            string name = GetSoundNameByEventPath(path);
            DebugLog.Info("soundName---------" + name);
            SoundList.Add(new(name, path, bank));
        }
        BanksSizeList.AddRange(BanksSize.Select(bank => new BankData(bank.Key, bank.Value)));
        Clear(sound2BankDir);
        DebugLog.Info("Sound Data On Save ------------------------- ");
    }

    public string GetSoundNameByEventPath(string path) => path.Replace(StageAudio.Bank.EventPrefix, "").Split('/')[^1];
}
