/// <summary>Lists of GPU names by class, from 0 for the best to 3. Write the names in lower case.</summary>
public class GPUMobilePlatform : DataAsset
{
    public string[] m_FirstLevelAndroid = [];
    public string[] m_SecondLevelAndroid = [];
    public string[] m_ThridLevelAndroid = [];
    public string[] m_FourthLevelAndroid = [];
    public string[] m_FirstLevelIOS = [];
    public string[] m_SecondLevelIOS = [];
    public string[] m_ThridLevelIOS = [];
    public string[] m_FourthLevelIOS = [];

    /// <summary>The class of a GPU that is in no list.</summary>
    public int defaultLevel = 2;

    /// <summary>
    /// The class of this device. The first match decides: weaker lists before stronger ones, the other platform's
    /// first.
    /// </summary>
    public int GetLevel()
    {
        string name = SystemInfo.GraphicsDeviceName.ToLowerInvariant();
        string[][] lists =
        [
            m_FourthLevelIOS,
            m_ThridLevelIOS,
            m_SecondLevelIOS,
            m_FirstLevelIOS,
            m_FourthLevelAndroid,
            m_ThridLevelAndroid,
            m_SecondLevelAndroid,
            m_FirstLevelAndroid,
        ];
        int found = Array.FindIndex(lists, list => list.Any(entry => entry.Contains(name) || name.Contains(entry)));
        return found < 0 ? defaultLevel : 3 - found % 4;
    }
}
