namespace Games.Common.FindPath;

/// <summary>A cell that the search has reached.</summary>
/// <param name="cost">The cost of the way from the start.</param>
/// <param name="score">The cost plus the estimate for the rest of the way.</param>
/// <param name="parentId">The index of the node before it, or -1 for the start.</param>
public readonly record struct ENode(int row, int col, int cost, int score, int parentId);
