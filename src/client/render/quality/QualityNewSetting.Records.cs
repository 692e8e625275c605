/*
 * Holds the data that QualityNewSetting looks up for a device and for a tier. The GPU class
 * selects a container and the memory level a record in it, whose tiers decide where the device
 * starts. The budgets are separate from that: they depend on the tier in force, not on the device.
 * The initial values matter, because the lookups create fresh objects where the content has none.
 */
using QualityX;

public partial class QualityNewSetting
{
    /// <summary>The records of one GPU class, one for each memory level, the largest memory first.</summary>
    [Serializable]
    public class GpuAndRamConfigContainer
    {
        /// <summary>
        /// GetGpuAndRamConfigData takes RAMLv1 for memory level 0 and so on to RAMLv4 for level 3.
        /// A null entry is replaced by a fresh record, which starts at HIGH without a cap.
        /// </summary>
        public GpuAndRamConfigData? RAMLv1;
        public GpuAndRamConfigData? RAMLv2;
        public GpuAndRamConfigData? RAMLv3;
        public GpuAndRamConfigData? RAMLv4;
    }

    /// <summary>The tiers of one class of devices.</summary>
    [Serializable]
    public class GpuAndRamConfigData
    {
        /// <summary>
        /// The lookup finds a record by its place in the containers, so changing these two numbers
        /// does not move it to another class.
        /// </summary>
        public int gpuLv;
        public int ramLv;
        /// <summary>
        /// Tiers count upwards as they get worse, so SetQuality applies the cap when this is the
        /// smaller of the two: a default of SUPER with a highest of MID gives MID.
        /// </summary>
        public QualityXLevel defaultQuality = QualityXLevel.HIGH;

        /// <summary>The best tier allowed; NONE allows all.</summary>
        public QualityXLevel highestQuality = QualityXLevel.NONE;
        public QualityXLevel Isotype = QualityXLevel.NONE;
        public QualityXLevel playerCount = QualityXLevel.HIGH;
    }

    /// <summary>Budgets, mostly for the scripts. The suffixes 1 to 4 stand for the tiers SUPER to LOW.</summary>
    [Serializable]
    public class GpuAndRamConfigDataItem
    {
        public QualityXLevel playerShadow_MID = QualityXLevel.SUPER;
        public QualityXLevel playerShadow_LOW = QualityXLevel.SUPER;

        /// <summary>
        /// GetEffectQualitySelf indexes these four with the tier number, so 0 reads the first and 3
        /// the last. A number outside that range gives LOW without reading them.
        /// </summary>
        public QualityXLevel effectQualitySelf_1 = QualityXLevel.HIGH;
        public QualityXLevel effectQualitySelf_2 = QualityXLevel.HIGH;
        public QualityXLevel effectQualitySelf_3 = QualityXLevel.HIGH;
        public QualityXLevel effectQualitySelf_4 = QualityXLevel.HIGH;

        public QualityXLevel effectQualityAndSelfFight_1 = QualityXLevel.HIGH;
        public QualityXLevel effectQualityAndSelfFight_2 = QualityXLevel.HIGH;
        public QualityXLevel effectQualityAndSelfFight_3 = QualityXLevel.HIGH;
        public QualityXLevel effectQualityAndSelfFight_4 = QualityXLevel.HIGH;

        public QualityXLevel effectQualityDontSelfFight_1 = QualityXLevel.HIGH;
        public QualityXLevel effectQualityDontSelfFight_2 = QualityXLevel.HIGH;
        public QualityXLevel effectQualityDontSelfFight_3 = QualityXLevel.HIGH;
        public QualityXLevel effectQualityDontSelfFight_4 = QualityXLevel.HIGH;

        public QualityXLevel skillDim_1 = QualityXLevel.HIGH;
        public QualityXLevel skillDim_2 = QualityXLevel.HIGH;
        public QualityXLevel skillDim_3 = QualityXLevel.HIGH;
        public QualityXLevel skillDim_4 = QualityXLevel.HIGH;

        public QualityXLevel skillVibrationScreen_1 = QualityXLevel.HIGH;
        public QualityXLevel skillVibrationScreen_2 = QualityXLevel.HIGH;
        public QualityXLevel skillVibrationScreen_3 = QualityXLevel.HIGH;
        public QualityXLevel skillVibrationScreen_4 = QualityXLevel.HIGH;

        /// <summary>
        /// The word before the number names a set, and only the number stands for the tier:
        /// OtherPlayerCount_Low_1 is the Low set at SUPER.
        /// </summary>
        public int OtherPlayerCount_High_1 = 15;
        public int OtherPlayerCount_High_2 = 10;
        public int OtherPlayerCount_High_3 = 7;
        public int OtherPlayerCount_High_4 = 1;

        public int OtherPlayerCount_Medium_1 = 10;
        public int OtherPlayerCount_Medium_2 = 7;
        public int OtherPlayerCount_Medium_3 = 5;
        public int OtherPlayerCount_Medium_4 = 1;

        public int OtherPlayerCount_Low_1 = 7;
        public int OtherPlayerCount_Low_2 = 5;
        public int OtherPlayerCount_Low_3 = 3;
        public int OtherPlayerCount_Low_4 = 1;

        public int AmbientNPCCount_1 = 50;
        public int AmbientNPCCount_2 = 30;
        public int AmbientNPCCount_3 = 15;
        public int AmbientNPCCount_4 = 10;

        public int ClientNPCCount_1 = 15;
        public int ClientNPCCount_2 = 10;
        public int ClientNPCCount_3 = 5;
        public int ClientNPCCount_4 = 0;

        public int SkillEffectCount_1 = 10;
        public int SkillEffectCount_2 = 6;
        public int SkillEffectCount_3 = 4;
        public int SkillEffectCount_4 = 2;

        // The limits of the frame-rate watchdog, in frames a second and in seconds.
        public int IsotypeLimitFrameRate = 24;
        /// <summary>
        /// FPSListener copies these four limits once, while a watch is armed. Until then it runs on
        /// start values equal to the ones here.
        /// </summary>
        public int IsotypeLimitTimer = 20;
        /// <summary>
        /// A measured rate of 17 counts as low and 18 does not. One frame that is not low sets the
        /// timer back to zero.
        /// </summary>
        public int QualityLimitFrameRate = 18;
        public int QualityLimitTimer = 10;
    }
}
