/*
 * Collects a fixed set of device properties by reflection and writes them to the engine log as
 * JSON. Dump hands each of the two name lists to Report, which looks up every name as a static
 * property of SystemInfo.
 */
namespace VQ.Base;

/// <summary>Reports the device to the log.</summary>
public static class VQ_SystemInfo
{
    /// <summary>
    /// Names are separated by exactly one space, including the one at the end of each joined piece.
    /// A doubled space would give an empty name, on which Report fails.
    /// </summary>
    private const string First =
        "supports3DTextures supports2DArrayTextures supports3DRenderTextures supportsCubemapArrayTextures copyTextureSupport supportsComputeShaders "
        + "supportsSparseTextures supportedRenderTargetCount supportsMultisampledTextures supportsTextureWrapMirrorOnce usesReversedZBuffer npotSupport "
        + "deviceUniqueIdentifier deviceName deviceModel supportsAccelerometer supportsLocationService supportsVibration supportsAudio deviceType maxTextureSize";
    private const string Second =
        "maxCubemapSize supportsImageEffects supportsRenderToCubemap batteryLevel batteryStatus operatingSystem operatingSystemFamily processorType "
        + "processorFrequency processorCount systemMemorySize graphicsMemorySize supportsAsyncCompute graphicsDeviceVendor graphicsDeviceName "
        + "graphicsDeviceVendorID graphicsDeviceType graphicsShaderLevel graphicsMultiThreaded supportsShadows supportsRawShadowDepthSampling graphicsDeviceID supportsGPUFence";

    /// <summary>Logs two lines, each a JSON object.</summary>
    public static void Dump()
    {
        DebugLog.Info(Report(First));
        DebugLog.Info(Report(Second));
    }

    /// <summary>
    /// The JSON key keeps the listed spelling, while the lookup raises the first letter:
    /// "deviceModel" reads SystemInfo.DeviceModel. A name without a matching public property
    /// throws, so the lists and SystemInfo must change together.
    /// </summary>
    private static string Report(string names)
    {
        // An ordered dictionary keeps the facts in the order of the list.
        OrderedDictionary<string, object?> facts = [];
        foreach (string name in names.Split(' '))
            facts[name] = typeof(SystemInfo).GetProperty(char.ToUpperInvariant(name[0]) + name[1..])!.GetValue(null);
        return JsonText.Write(facts);
    }
}
