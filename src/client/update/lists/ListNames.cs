namespace VQ.Manager;

/// <summary>
/// The lists in the data folder. The first two are the server's, saved once all that they name has come; until then the
/// records name the archives that are unpacked already.
/// </summary>
internal static class ListNames
{
    public const string UpdateList = "update.txt";
    public const string PlayList = "SubUpdate.txt";
    public const string ZipRecord = "zipUpdate.txt";
    public const string PlayZipRecord = "zipPlayUpdate.txt";
}
