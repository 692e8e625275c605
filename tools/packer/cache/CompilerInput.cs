namespace Packer;

/// <summary>
/// Something that a compiler looked at. A cached result is valid while all of its inputs are unchanged.
/// </summary>
internal readonly record struct CompilerInput(InputKind Kind, string Path = "");

internal enum InputKind : byte
{
    /// <summary>The bytes of one source file.</summary>
    File,

    /// <summary>Whether one source file exists.</summary>
    Existence,

    /// <summary>The list of all source paths.</summary>
    AllPaths,

    /// <summary>The compiled assets of one path.</summary>
    Asset,

    /// <summary>All assets that are compiled so far.</summary>
    AllAssets,
}
