namespace VQ.Manager;

/// <summary>
/// The names of the lists in the data folder. The first two are copies of the server's, saved once all their files have
/// arrived. Until then, the records list the zip files that are already extracted.
/// </summary>
internal static class ListNames
{
    public const string UpdateList = "update.txt";
    public const string PlayList = "SubUpdate.txt";
    public const string ZipRecord = "zipUpdate.txt";
    public const string PlayZipRecord = "zipPlayUpdate.txt";
}
