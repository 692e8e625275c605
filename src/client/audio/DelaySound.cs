using System.Collections;

/// <summary>Repeats the clip of its object's audio source, with a pause before and after each play.</summary>
public class DelaySound : ScriptComponent
{
    /// <summary>Seconds before each play.</summary>
    public float BeginDelayTime;

    /// <summary>Seconds after the clip's end.</summary>
    public float EndDelayTime;

    private AudioSource? _AudioSource;
    private Routine? repeating;

    protected override void WhenCreated() => _AudioSource = GetComponent<AudioSource>();

    protected override void WhenStarted() => repeating = StartRoutine(Repeat());

    /// <summary>Hiding the object ended the routine.</summary>
    protected override void WhenEnabled()
    {
        if (repeating is null)
            return;
        StopRoutine(repeating);
        repeating = StartRoutine(Repeat());
    }

    private IEnumerator Repeat()
    {
        while (true)
        {
            yield return new WaitForSeconds(BeginDelayTime);
            if (_AudioSource == null)
                yield break;
            _AudioSource.Play();
            yield return new WaitForSeconds((_AudioSource.Clip != null ? _AudioSource.Clip.Length : 0f) + EndDelayTime);
        }
    }
}
