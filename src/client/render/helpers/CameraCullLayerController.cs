/// <summary>Sets how far a camera draws each layer.</summary>
public class CameraCullLayerController : ScriptComponent
{
    public Camera? m_Cam;
    public bool m_LayerCullSpherical = true;

    /// <summary>Metres for each of the 32 layers. Water, UI and far objects reach further than the rest.</summary>
    public float[] m_LayerCullDistances =
    [
        .. Enumerable.Range(0, 32).Select(layer => layer is 4 or 5 or 31 ? 1000f : 80f),
    ];

    public void SetCullLayerDistances(int layerIndex, float cullDistance)
    {
        if ((uint)layerIndex >= m_LayerCullDistances.Length)
            return;
        m_LayerCullDistances[layerIndex] = cullDistance;
        SetCullLayerDistances(m_LayerCullDistances);
    }

    /// <summary>An array of another length is ignored.</summary>
    public void SetCullLayerDistances(float[] cullDistances)
    {
        if (cullDistances.Length != m_LayerCullDistances.Length)
            return;
        m_LayerCullDistances = cullDistances;
        if (m_Cam != null)
            m_Cam.LayerCullDistances = cullDistances;
    }

    public void SetCullLayerMode(bool cullSpherical)
    {
        m_LayerCullSpherical = cullSpherical;
        if (m_Cam != null)
            m_Cam.LayerCullSpherical = cullSpherical;
    }

    protected override void WhenStarted()
    {
        SetCullLayerMode(m_LayerCullSpherical);
        SetCullLayerDistances(m_LayerCullDistances);
    }
}
