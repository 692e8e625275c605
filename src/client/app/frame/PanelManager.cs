using VQ.AB;
using VQ.Manager;

namespace AppFrame;

/// <summary>
/// Shows templates as plain panels under the root of the user interface, one of each, outside the order and the cache
/// of views.
/// </summary>
public class PanelManager : Manager
{
    private readonly Dictionary<string, SceneObject> panels = [];

    /// <summary>
    /// The panel is named after the last part of its template's name and carries a <see cref="ScriptView"/>. The
    /// callback gets it, or none when there is no such template. A panel that is shown already is not made again.
    /// </summary>
    public void CreatePanel(string template, Action<SceneObject?>? created = null)
    {
        SceneObject? panel = panels.GetValueOrDefault(template);
        if (panel == null)
            panel = Make(template);
        created?.Invoke(panel);
    }

    public void ClosePanel(string template)
    {
        if (panels.Remove(template, out SceneObject? panel))
            VQ_SceneObject_AB.DestroyLua(panel);
    }

    private SceneObject? Make(string template)
    {
        SceneObject? panel = VQ_SceneObject_AB.CreateInstantiateLua(template, VQ_ViewManager.RootTransform, false);
        if (panel == null)
            return null;
        panel.Name = template[(template.LastIndexOf('/') + 1)..];
        if (panel.GetComponent<ScriptView>() == null)
            panel.AddComponent<ScriptView>();
        return panels[template] = panel;
    }
}
