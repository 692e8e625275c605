namespace VQ.SDK;

public enum AboutCharactorState { createCharactor = 0, chooseCharactor = 1, upgradeCharactor = 2 }
