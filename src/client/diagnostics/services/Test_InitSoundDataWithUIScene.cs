using VQ.Manager;

/// <summary>Starts the sound manager in a test scene that runs without the game's start-up.</summary>
public class Test_InitSoundDataWithUIScene : ScriptComponent
{
    protected override void WhenCreated()
    {
        VQ_SoundManager sounds = VQ_SoundManager.GetInstance();
        sounds.EventPrefix = "event:/";
        sounds.OnInit();
    }
}
