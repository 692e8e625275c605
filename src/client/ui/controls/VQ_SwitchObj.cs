namespace VQ.UI;

/// <summary>A switch that activates one of two objects.</summary>
public class VQ_SwitchObj : VQ_SwitchBase
{
    [Authored]
    private SceneObject? g_ON = null;

    [Authored]
    private SceneObject? g_OFF = null;

    public void SetState(bool state)
    {
        if (g_ON != null)
            g_ON.SetActive(state);
        if (g_OFF != null)
            g_OFF.SetActive(!state);
    }

    protected override void OnValueChanged(bool val)
    {
        SetState(val);
        base.OnValueChanged(val);
    }
}
