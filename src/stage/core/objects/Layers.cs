/*
 * Maps layer names to bit positions 0 to 31 and back through one fixed table, and combines names
 * into a mask.
 */
namespace Stage;

/// <summary>The 32 layers by name. A mask has one bit for each.</summary>
public static class Layers
{
    /// <summary>
    /// An entry's index is its layer number, so moving one renumbers layers. Empty entries are
    /// unnamed layers.
    /// </summary>
    private static readonly string[] Names =
    [
        "Default",
        "TransparentFX",
        "Ignore Raycast",
        "CG",
        "Water",
        "UI",
        "Quest",
        "CameraCollisionObj",
        "Ground",
        "Player",
        "OtherPlayer",
        "Npc",
        "Monster",
        "Pet",
        "Object",
        "ShadowCaster",
        "MotionShadow",
        "Sky",
        "",
        "",
        "",
        "",
        "",
        "WarmUp",
        "",
        "",
        "",
        "",
        "",
        "",
        "",
        "FarObj",
    ];

    /// <summary>The layer's number, or -1.</summary>
    public static int NameToLayer(string name) => name.Length == 0 ? -1 : Array.IndexOf(Names, name);

    public static string LayerToName(int layer) => layer is >= 0 and < 32 ? Names[layer] : "";

    /// <summary>
    /// Names that are unknown or empty are left out: "Water" (4) and "UI" (5) give 16 | 32 = 48.
    /// </summary>
    public static int GetMask(params string[] names) =>
        names.Select(NameToLayer).Where(l => l >= 0).Aggregate(0, (mask, layer) => mask | 1 << layer);
}
