/*
 * Answers questions about the device and its graphics abilities from three sources: facts read
 * from the current host's device, values worked out from those facts or from the host's options,
 * and fixed answers that describe what the program offers whatever the hardware. The enums at the
 * top are the answer types for some of these. Nothing is stored, so a property backed by the host
 * can change its answer when the host does.
 */
namespace Stage;

public enum CopyTextureSupport
{
    None,
    Basic,
    Full,
}

public enum NpotSupport
{
    None,
    Restricted,
    Full,
}

public enum OperatingSystemFamily
{
    Other,
    MacOS,
    Windows,
    Linux,
}

/// <summary>
/// The numbers are explicit and not consecutive, so code that casts or stores them depends on these
/// exact values.
/// </summary>
public enum GraphicsDeviceKind
{
    Null = 4,
    OpenGLES3 = 11,
    OpenGLCore = 17,
}

/// <summary>Static access to the device's properties, for scripts and the client.</summary>
public class SystemInfo
{
    /// <summary>
    /// Evaluated on each access rather than cached, so a value from an earlier host is not carried
    /// over.
    /// </summary>
    private static DeviceFacts Facts => StageHost.Current.Device;

    public static string DeviceModel => Facts.Model;
    public static string DeviceName => Facts.Name;
    public static DeviceKind DeviceType => Facts.Kind;
    public static string DeviceUniqueIdentifier => Facts.UniqueIdentifier;
    public static string OperatingSystem => Facts.OperatingSystem;
    /// <summary>
    /// Maps the host's platform to the family; a platform without its own arm falls to Other
    /// instead of throwing.
    /// </summary>
    public static OperatingSystemFamily OperatingSystemFamily =>
        Facts.Platform switch
        {
            PlatformKind.MacOS => OperatingSystemFamily.MacOS,
            PlatformKind.Windows => OperatingSystemFamily.Windows,
            PlatformKind.Linux => OperatingSystemFamily.Linux,
            _ => OperatingSystemFamily.Other,
        };
    public static string ProcessorType => Facts.ProcessorType;
    public static int ProcessorCount => Facts.ProcessorCount;

    /// <summary>The processor's clock rate in megahertz.</summary>
    public static int ProcessorFrequency => Facts.ProcessorMegahertz;

    /// <summary>The main memory in megabytes.</summary>
    public static int SystemMemorySize => Facts.MemoryMegabytes;

    /// <summary>The charge from 0 to 1, or -1 if unknown.</summary>
    public static float BatteryLevel => Facts.BatteryLevel;
    public static BatteryStatus BatteryStatus => Facts.BatteryStatus;

    /// <summary>The graphics memory in megabytes.</summary>
    public static int GraphicsMemorySize => Facts.GraphicsMemoryMegabytes;
    public static string GraphicsDeviceName => Facts.GraphicsName;
    public static string GraphicsDeviceVendor => Facts.GraphicsVendor;

    /// <summary>The version of the graphics interface and of its driver. Empty without a window.</summary>
    public static string GraphicsDeviceVersion => Facts.GraphicsVersion;
    public static bool SupportsCompressedTextures => Facts.SupportsCompressedTextures;
    public static int GraphicsDeviceID => 0;
    public static int GraphicsDeviceVendorID => 0;
    /// <summary>
    /// Depends on the headless option alone, not on the driver: headless gives Null, anything else
    /// OpenGLCore. OpenGLES3 is not returned here.
    /// </summary>
    public static GraphicsDeviceKind GraphicsDeviceType =>
        StageHost.Current.Options.Headless ? GraphicsDeviceKind.Null : GraphicsDeviceKind.OpenGLCore;
    public static int GraphicsShaderLevel => 35;
    public static bool GraphicsMultiThreaded => false;
    public static bool UsesReversedZBuffer => false;
    public static int MaxTextureSize => Facts.MaxTextureSize;
    /// <summary>
    /// Uses the same limit as flat textures; no separate cubemap limit is read.
    /// </summary>
    public static int MaxCubemapSize => Facts.MaxTextureSize;

    public static bool Supports3DTextures => false;
    public static bool Supports2DArrayTextures => true;
    public static bool Supports3DRenderTextures => false;
    public static bool SupportsCubemapArrayTextures => false;
    /// <summary>
    /// The property shares its name with the enum; C# resolves the name before the dot to the type
    /// here, so this does not call itself.
    /// </summary>
    public static CopyTextureSupport CopyTextureSupport => CopyTextureSupport.Basic;
    public static bool SupportsComputeShaders => false;
    public static bool SupportsSparseTextures => false;
    public static int SupportedRenderTargetCount => 8;
    /// <summary>
    /// A number, unlike the bool properties around it, so callers have to compare it.
    /// </summary>
    public static int SupportsMultisampledTextures => 1;
    public static int SupportsTextureWrapMirrorOnce => 0;
    public static NpotSupport NpotSupport => NpotSupport.Full;
    public static bool SupportsAccelerometer => false;
    public static bool SupportsGyroscope => false;
    public static bool SupportsInstancing => false;
    public static bool SupportsHdrDisplay => false;
    public static bool SupportsLocationService => false;
    public static bool SupportsVibration => false;
    public static bool SupportsAudio => true;
    public static bool SupportsImageEffects => true;
    public static bool SupportsRenderToCubemap => true;
    public static bool SupportsAsyncCompute => false;
    public static bool SupportsShadows => true;
    public static bool SupportsRawShadowDepthSampling => true;
    public static bool SupportsGPUFence => false;

    /// <summary>
    /// Checks only that the value is a declared member of the enum, without asking the device: a
    /// number cast to TextureFormat that matches no member gives false.
    /// </summary>
    public static bool SupportsTextureFormat(TextureFormat format) => Enum.IsDefined(format);

    /// <summary>True if a render texture can have this format.</summary>
    public static bool SupportsRenderTextureFormat(TextureFormat format) =>
        SupportsTextureFormat(format) && format != TextureFormat.Rgb8;
}
