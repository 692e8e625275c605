namespace Games.Common.FindPath;

/// <summary>The map that <see cref="EAstar"/> searches.</summary>
public interface IEstar
{
    bool canPass(int row, int col);
}
