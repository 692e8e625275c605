namespace Packer;

/// <summary>What the bundle map says about one packed archive.</summary>
/// <param name="File">The archive's file name.</param>
/// <param name="Assets">Names without folders, in authored case. A scene's name ends in ".stage".</param>
/// <param name="Dependencies">File names.</param>
public sealed record ArchiveListing(string File, int Size, bool IsPermanent, string[] Assets, string[] Dependencies);

/// <summary>Returns the text of the bundle map. Its format is the client's, which the packer does not know.</summary>
public delegate string BundleMapWriter(IEnumerable<ArchiveListing> archives);
