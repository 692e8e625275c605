namespace VQ.UI;

/// <summary>How controls hand their state down.</summary>
internal static class MultipleStates
{
    /// <summary>
    /// Pushes a state into everything on the object and below it, active or not, that lets itself be told.
    /// </summary>
    public static void Push(SceneObject root, int state, bool onlyWilling = true)
    {
        foreach (IMultipleState part in root.GetComponentsInChildren<IMultipleState>(true))
            if (!onlyWilling || part.AffectedByParent)
                part.SetState(state, true);
    }
}
