using QualityX;

/// <summary>
/// A blob shadow, as a child of its character. It deactivates its object while the character casts a real-time shadow,
/// and keeps its own size whatever the character's scale.
/// </summary>
public class SimpleShadow : ScriptComponent
{
    private Vector3 m_scaleSave;
    private bool m_realtimeShadowOffSave;
    private SceneNode? m_parentSave;

    /// <summary>Called for every blob shadow, active or not, when the tier turns real-time shadows on or off.</summary>
    public void OnRealtimeShadowChange()
    {
        if (Node.Parent == null)
            return;
        if (Owner.ActiveSelf)
            CheckAndUpdate(true);
        else
            Owner.SetActive(true);
    }

    protected override void WhenEnabled() => CheckAndUpdate(true);

    protected override void EachLateFrame() => CheckAndUpdate(false);

    protected override void WhenParentChanged()
    {
        if (IsActiveAndEnabled)
            CheckAndUpdate(false);
    }

    private void CheckAndUpdate(bool force)
    {
        CheckVisibility(force);
        if (IsActiveAndEnabled)
            CheckScale(force);
    }

    private void CheckVisibility(bool force)
    {
        bool wasOff = m_realtimeShadowOffSave;
        m_realtimeShadowOffSave = !QualitySettingX.Instance.CurShadowOn;
        if (m_realtimeShadowOffSave || (!wasOff && !force && Node.Parent == m_parentSave))
            return;
        m_parentSave = Node.Parent;
        if (m_parentSave == null)
            return;
        Renderer[] renderers = m_parentSave.GetComponentsInChildren<SkinnedRenderer>();
        if (renderers.Length == 0)
            renderers = m_parentSave.GetComponentsInChildren<MeshRenderer>();
        if (renderers.Any(renderer => renderer.CastsShadows))
            Owner.SetActive(false);
    }

    private void CheckScale(bool force)
    {
        if (Node.Parent == null)
        {
            m_scaleSave = Vector3.Zero;
            return;
        }
        Vector3 scale = Vector3.Max(Node.Parent.WorldScale, Vector3.One * 0.05f);
        if (!force && scale.Near(m_scaleSave))
            return;
        m_scaleSave = scale;
        Node.LocalScale = new(1f / scale.X, 1f / scale.Y, 1f / scale.Z);
    }
}
