namespace VQ.UI;

/// <summary>Propagates a control's state to its descendants.</summary>
internal static class MultipleStates
{
    /// <summary>
    /// Sets the state of every multi-state component on the object and its descendants, including inactive ones. By
    /// default it skips those that are not affected by their parent.
    /// </summary>
    public static void Push(SceneObject root, int state, bool onlyAffected = true)
    {
        foreach (IMultipleState part in root.GetComponentsInChildren<IMultipleState>(true))
            if (!onlyAffected || part.AffectedByParent)
                part.SetState(state, true);
    }
}
