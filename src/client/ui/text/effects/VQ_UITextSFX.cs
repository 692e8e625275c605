using VQ.Manager;

namespace VQ.UI;

/// <summary>Plays a sound every time the <see cref="VQ_UIText"/> on its object is set.</summary>
public class VQ_UITextSFX : ScriptComponent
{
    private VQ_UIText? m_text;

    /// <summary>The name of the sound event. Empty means silence.</summary>
    public string EventSound = "";

    protected override void WhenCreated()
    {
        m_text = GetComponent<VQ_UIText>();
        DebugLog.Info(
            $"VQ_UITextSFX text: {m_text}, onTextChanged is null: {m_text == null || m_text.onTextChanged is null}"
        );
        if (m_text != null)
            m_text.onTextChanged?.AddListener(PlayEvent);
    }

    private void PlayEvent()
    {
        if (!string.IsNullOrEmpty(EventSound))
            VQ_SoundManager.GetInstance().PlayOneShot(EventSound, null, null, 0f);
    }
}
