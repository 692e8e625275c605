using System.Globalization;

/// <summary>
/// Effect templates may carry it. It finds the main camera's bloom controller, but changes no bloom setting.
/// </summary>
public sealed class HDRHandler : ScriptComponent
{
    public Camera? mainCamera;
    public bool m_playOnEnable;
    public string m_BloomKey = "";
    public BloomController? bloomController;

    public void Play(string bloomKey) { }

    public void Stop(string bloomKey) { }

    protected override void WhenEnabled()
    {
        if (mainCamera == null)
            mainCamera = Camera.Main;
        if (bloomController == null && mainCamera != null)
            bloomController = mainCamera.GetComponent<BloomController>();
        if (m_playOnEnable)
            m_BloomKey = Time.Now.ToString(CultureInfo.InvariantCulture);
    }

    protected override void WhenDestroyed()
    {
        mainCamera = null;
        bloomController = null;
    }
}
