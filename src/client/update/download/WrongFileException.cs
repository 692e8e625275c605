namespace VQ.Manager;

/// <summary>A content server has another version of a file than its list promises. The next server may be right.</summary>
/// <param name="code">The error code for the player if no server has the listed file.</param>
internal sealed class WrongFileException(int code, string message) : Exception(message)
{
    public int Code => code;
}
