/// <summary>
/// Settings of the tool that generates LOD meshes. They travel with the game's data; the client does not read them.
/// </summary>
public class CustomModelLODToolSetting : DataAsset
{
    /// <summary>Replaces the base settings for one template.</summary>
    [Serializable]
    public class SpecialSetting
    {
        public string m_PrefabName = "";
        /// <summary>
        /// Sets how many leading entries of both arrays below are used; it must not exceed the
        /// length of m_Compression.
        /// </summary>
        public int m_NrOfLevels = 2;
        public float[] m_Compression = [1, 3, 3, 3, 3];
        public float m_BoostCompression = 1f;
        public bool m_RecalcNormals;
        public float m_SmallObjectsValue = 1f;
        public float m_ProtectNormals = 1f;
        public float m_ProtectUvs = 1f;
        public float m_ProtectSubMeshesAndSharpEdges = 1f;
        public float m_ProtectBigTriangles = 1f;
        public int m_NrOfSteps = 1;
        public float[] m_LODDistances = [5, 10, 15, 20, 25];

        public float[]? GetCustomLODDistances() => Distances(m_LODDistances, m_NrOfLevels);

        /// <summary>
        /// Multiplies the factors by the boost on each call and leaves the stored array as it is.
        /// </summary>
        public float[] GetUseCompression() => Compression(m_Compression, m_NrOfLevels, m_BoostCompression);
    }

    public List<string> m_PrefabFolders = ["Character", "Mercenary", "Monster", "Mount", "Npc", "Pet"];
    public string m_GeneratedFolderName = "LODGenerated";
    public string m_CharacterPrefabSimpleMeshBasePath = "Character/SimpleMesh";
    public List<string> m_SkipedFolders = ["Show", "FaceShaping"];
    public List<SpecialSetting> m_SpecialSettings = [];
    public int m_NrOfLevels = 2;
    public float[] m_Compression = [1, 3, 3, 3, 3];
    public float m_BoostCompression = 1f;
    public bool m_RecalcNormals;
    public float m_SmallObjectsValue = 1f;
    public float m_ProtectNormals = 1f;
    public float m_ProtectUvs = 1f;
    public float m_ProtectSubMeshesAndSharpEdges = 1f;
    public float m_ProtectBigTriangles = 1f;
    public int m_NrOfSteps = 1;
    public float[] m_LODDistances = [5, 10, 15, 20, 25];

    public float[]? GetBaseLODDistances() => Distances(m_LODDistances, m_NrOfLevels);

    public float[] GetBaseUseCompression() => Compression(m_Compression, m_NrOfLevels, m_BoostCompression);

    /// <summary>
    /// The match is exact and case-sensitive. The first of several entries with the same name wins,
    /// and null means that the template has none.
    /// </summary>
    public SpecialSetting? GetSpecailSetting(string name) =>
        m_SpecialSettings.Find(setting => setting.m_PrefabName == name);

    /// <summary>
    /// With 2 levels the default distances give [5, 10]. Zero levels give null rather than an empty
    /// array, so callers must handle both forms. A list shorter than the level count is returned
    /// whole, without an error.
    /// </summary>
    private static float[]? Distances(float[] distances, int levels) =>
        levels == 0 ? null : [.. distances.Take(levels)];

    /// <summary>
    /// With 2 levels and a boost of 1.5, the default factors [1, 3, 3, 3, 3] give [1.5, 4.5].
    /// Unlike the distances, the slice throws if there are fewer factors than levels, and zero
    /// levels give an empty array.
    /// </summary>
    private static float[] Compression(float[] factors, int levels, float boost) =>
        Array.ConvertAll(factors[..levels], factor => factor * boost);
}
