namespace VQ.UI;

/// <summary>A component that shows one of several looks. Controls above push their own state into it.</summary>
public interface IMultipleState
{
    /// <summary>Whether controls above may set the state.</summary>
    bool AffectedByParent { get; }
    void InitStateData();

    /// <summary>The state that was applied last; -1 before any.</summary>
    int GetState();

    /// <returns>
    /// False for a state that it does not have, and without <paramref name="force"/> for the one it is in.
    /// </returns>
    bool SetState(int state, bool force = false);

    /// <summary>Adds a state of the class's own kind. A negative index appends.</summary>
    bool AddState(object? data, int insetIndex = -1);
    bool ResetState();
    bool ClearState();
}
