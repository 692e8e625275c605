namespace VQ.SDK;

/// <summary>The reason for reporting a character to the regional publisher.</summary>
public enum AboutCharactorState
{
    createCharactor = 0,
    chooseCharactor = 1,
    upgradeCharactor = 2,
}
