namespace AppFrame;

/// <summary>A job for the <see cref="ThreadManager"/>.</summary>
/// <param name="Key"><see cref="ThreadManager.Download"/> or <see cref="ThreadManager.Extract"/>.</param>
/// <param name="Source">The URL to download, or the path of the zip file to extract.</param>
/// <param name="Target">The name of the file to write, or of the folder to extract into. It may be untrusted.</param>
/// <param name="Root">The folder that <paramref name="Target"/> must lie below.</param>
public sealed record ThreadEvent(string Key, string Source, string Target, string Root);
