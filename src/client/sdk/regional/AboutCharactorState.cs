namespace VQ.SDK;

/// <summary>Why the regional publisher hears of a character.</summary>
public enum AboutCharactorState
{
    createCharactor = 0,
    chooseCharactor = 1,
    upgradeCharactor = 2,
}
