using Stage;
using VQ.UI;

namespace Client.Tests;

public sealed class TextSoundTests : SoundTest
{
    [Fact]
    public void Setting_the_text_plays_its_sound()
    {
        VQ_UIText text = new SceneObject("label").AddComponent<VQ_UIText>();
        text.Owner.AddComponent<VQ_UITextSFX>().EventSound = "Beep";
        AssertPeak(0);
        text.text = "Hello";
        AssertPeak(0.5);
    }
}
