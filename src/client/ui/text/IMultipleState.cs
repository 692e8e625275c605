namespace VQ.UI;

/// <summary>A component with several visual states. Parent controls push their own state into it.</summary>
public interface IMultipleState
{
    /// <summary>Whether parent controls may set the state.</summary>
    bool AffectedByParent { get; }
    void InitStateData();

    /// <summary>Returns the most recently applied state, or -1.</summary>
    int GetState();

    /// <returns>False if the state does not exist, or is already current and is not forced.</returns>
    bool SetState(int state, bool force = false);

    /// <summary>Adds a state of the class's own kind. A negative index appends.</summary>
    bool AddState(object? data, int insetIndex = -1);
    bool ResetState();
    bool ClearState();
}
