using VQ.UI;

/// <summary>Shrinks its button while it is pressed, if the button has a <see cref="VQ_ButtonScale"/>.</summary>
public class Test_UIButton : ScriptComponent
{
    protected override void WhenStarted()
    {
        VQ_UIButton button = GetComponent<VQ_UIButton>()!;
        button.OnButtonPointerDown!.AddListener(Shrink);
        button.OnButtonPointerUp!.AddListener(Restore);
    }

    private void Shrink()
    {
        if (!Owner.TryGetComponent(out VQ_ButtonScale? scale))
            return;
        scale.FinalScale = new(0.92f, 0.92f, 0f);
        scale.DurationTime = 0.02f;
        scale.Execute();
    }

    private void Restore()
    {
        if (Owner.TryGetComponent(out VQ_ButtonScale? scale))
            scale.Rest();
    }
}
