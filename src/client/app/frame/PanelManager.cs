using VQ.AB;
using VQ.Manager;

namespace AppFrame;

/// <summary>
/// Shows templates as plain panels under the UI root, one instance of each. Panels take no part in the view manager's
/// ordering and caching.
/// </summary>
public class PanelManager : Manager
{
    private readonly Dictionary<string, SceneObject> panels = [];

    /// <summary>
    /// The panel is named after the last segment of its template's name and carries a <see cref="ScriptView"/>. The
    /// callback receives it, or null if there is no such template. A panel that is already shown is reused.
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
