namespace VQ.Manager;

/// <summary>A content server has a file of another size than listed. The next server may have the right one.</summary>
internal sealed class WrongFileException(string message) : Exception(message);
