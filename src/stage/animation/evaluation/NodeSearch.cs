namespace Stage.Animation;

internal static class NodeSearch
{
    /// <summary>
    /// Finds a path from the root or, failing that, from the shallowest descendant that has it. A bone's bare name is
    /// therefore enough, wherever the skeleton is attached. The empty path is the root itself.
    /// </summary>
    public static SceneNode? FindBelow(this SceneNode root, string path)
    {
        if (path.Length == 0)
            return root;
        for (Queue<SceneNode> open = new([root]); open.TryDequeue(out SceneNode? node); )
        {
            SceneNode? found = node.Find(path);
            if (found != null)
                return found;
            for (int i = 0; i < node.ChildCount; i++)
                open.Enqueue(node.GetChild(i));
        }
        return null;
    }
}
