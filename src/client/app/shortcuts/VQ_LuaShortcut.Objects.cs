using Stage.Graphics;

namespace VQ.Lua;

// Shortcuts for parents, children, layers and visibility.
public static partial class VQ_LuaShortcut
{
    public static bool hasChangedLuaGet(this SceneNode? t) => t != null && t.HasChanged;

    public static void hasChangedLuaSet(this SceneNode? t, bool flag)
    {
        if (t != null && t.HasChanged != flag)
            t.HasChanged = flag;
    }

    public static bool hasChangedLuaGet(this SceneObject? o) => NodeOf(o).hasChangedLuaGet();

    public static void hasChangedLuaSet(this SceneObject? o, bool flag) => NodeOf(o).hasChangedLuaSet(flag);

    public static SceneObject? parentLuaGet(this SceneNode? t) => t != null ? OwnerOf(t.Parent) : null;

    public static SceneObject? parentLuaGet(this SceneObject? o) => NodeOf(o).parentLuaGet();

    // Keeps the world position. A null parent moves the object to the scene's root.
    public static void parentLuaSet(this SceneNode? t, SceneObject? parent) => t.SetParentLua(NodeOf(parent));

    public static void parentLuaSet(this SceneNode? t, SceneNode? parent) => t.SetParentLua(parent);

    public static void parentLuaSet(this SceneObject? o, SceneObject? parent) => NodeOf(o).SetParentLua(NodeOf(parent));

    public static void parentLuaSet(this SceneObject? o, SceneNode? parent) => NodeOf(o).SetParentLua(parent);

    public static void SetParentLua(this SceneNode? t, SceneObject? parent) => t.SetParentLua(NodeOf(parent));

    public static void SetParentLua(this SceneNode? t, SceneNode? parent)
    {
        if (t != null)
            t.SetParent(parent);
    }

    public static void SetParentLua(this SceneObject? o, SceneObject? parent) => NodeOf(o).SetParentLua(NodeOf(parent));

    public static void SetParentLua(this SceneObject? o, SceneNode? parent) => NodeOf(o).SetParentLua(parent);

    public static SceneObject? rootLuaGet(this SceneNode? t) => t != null ? t.Root.Owner : null;

    public static SceneObject? rootLuaGet(this SceneObject? o) => NodeOf(o).rootLuaGet();

    /// <summary>The index starts at 0. An index out of range throws.</summary>
    public static SceneObject? GetChildLua(this SceneNode? t, int index) => t != null ? t.GetChild(index).Owner : null;

    /// <summary>Like the overload for nodes, but returns null for any index if the object has no children.</summary>
    public static SceneObject? GetChildLua(this SceneObject? o, int index) =>
        o.childCountLuaGet() > 0 ? NodeOf(o).GetChildLua(index) : null;

    public static int childCountLuaGet(this SceneObject? o) => o != null ? o.Node.ChildCount : 0;

    public static void LookAtLua(this SceneNode? t, float v) => t.LookAtLua(v, v, v);

    public static void LookAtLua(this SceneNode? t, float x, float y, float z)
    {
        if (t != null)
            t.LookAt(new Vector3(x, y, z));
    }

    public static void LookAtLua(this SceneObject? o, float v) => NodeOf(o).LookAtLua(v);

    public static void LookAtLua(this SceneObject? o, float x, float y, float z) => NodeOf(o).LookAtLua(x, y, z);

    // Moves in the object's local space.
    public static void TranslateLua(this SceneObject? o, float v) => o.TranslateLua(v, v, v);

    public static void TranslateLua(this SceneObject? o, float x, float y, float z)
    {
        if (o != null)
            o.Node.Translate(new(x, y, z));
    }

    public static void RotateLua(this SceneObject? o, float v) => o.RotateLua(v, v, v);

    public static void RotateLua(this SceneObject? o, float x, float y, float z)
    {
        if (o != null)
            o.Node.Rotate(new(x, y, z));
    }

    public static int hierarchyCapacityLuaGet(this SceneObject? o) => o != null ? o.Node.HierarchyCapacity : 0;

    public static void hierarchyCapacityLuaSet(this SceneObject? o, int capacity)
    {
        if (o != null)
            o.Node.HierarchyCapacity = capacity;
    }

    public static int hierarchyCountLuaGet(this SceneObject? o) => o != null ? o.Node.HierarchyCount : 0;

    public static int GetSiblingIndexLua(this SceneObject? o) => o != null ? o.Node.SiblingIndex : -1;

    public static void SetSiblingIndexLua(this SceneObject? o, int index)
    {
        if (o != null)
            o.Node.SiblingIndex = index;
    }

    public static void SetAsFirstSiblingLua(this SceneObject? o)
    {
        if (o != null)
            o.Node.SetAsFirstSibling();
    }

    public static void SetAsLastSiblingLua(this SceneObject? o)
    {
        if (o != null)
            o.Node.SetAsLastSibling();
    }

    /// <summary>Finds a descendant by a child's name or by a path such as "a/b/c".</summary>
    public static SceneObject? FindLua(this SceneObject? o, string name) =>
        o != null ? OwnerOf(o.Node.Find(name)) : null;

    /// <summary>Finds a descendant and returns its component of the given type.</summary>
    public static Component? FindLua(this SceneObject? o, string name, Type componentType) =>
        o.FindLua(name) is var found && found != null ? found.GetComponent(componentType) : null;

    /// <summary>
    /// Searches this object and its descendants depth-first for the tag. Returns whether one was found.
    /// </summary>
    public static bool FindWithTagLua(this SceneObject? o, string tag, out SceneObject? found)
    {
        found = null;
        if (o == null)
            return false;
        if (o.Tag == tag)
            found = o;
        for (int i = 0; found == null && i < o.Node.ChildCount; i++)
            o.Node.GetChild(i).Owner.FindWithTagLua(tag, out found);
        return found != null;
    }

    /// <summary>
    /// Sets the layer of the object and its descendants, skipping subtrees whose root is on the layer "TransparentFX".
    /// </summary>
    public static void layerLuaSet(this SceneObject? o, int layer)
    {
        if (o == null || o.Layer == Layers.NameToLayer("TransparentFX"))
            return;
        o.Layer = layer;
        foreach (SceneNode child in o.Node.Children)
            child.Owner.layerLuaSet(layer);
    }

    public static void SetActiveLua(this SceneObject? o, bool value)
    {
        if (o != null && o.ActiveSelf != value)
            o.SetActive(value);
    }

    /// <summary>
    /// Enables or disables the renderers of the object and its descendants. Throws if the object is missing.
    /// </summary>
    public static void SetDisplay(this SceneObject? o, bool val)
    {
        foreach (Renderer renderer in Require(o).GetComponentsInChildren<Renderer>(true))
            if (renderer.Owner == o || renderer.Owner.ActiveInHierarchy)
                renderer.Enabled = val;
    }

    // Only affects objects with a rectangle. A canvas group is added if the object has none.
    public static void HideByCanvasGroupLua(this SceneObject? o) => ShowByCanvasGroup(o, false);

    public static void ShowByCanvasGroupLua(this SceneObject? o) => ShowByCanvasGroup(o, true);

    private static void ShowByCanvasGroup(SceneObject? o, bool shows)
    {
        if (RectOf(o) == null)
            return;
        CanvasGroup group = TryGetComponent<CanvasGroup>(o!);
        group.Alpha = shows ? 1f : 0f;
        group.BlocksRaycasts = group.Interactable = shows;
    }
}
