/// <summary>Activates and deactivates other effects together with this component.</summary>
public class SubEmitterController : ScriptComponent
{
    public SceneObject?[]? SubEmitterEffects;

    protected override void WhenEnabled() => SetEffectsActive(true);

    protected override void WhenDisabled() => SetEffectsActive(false);

    private void SetEffectsActive(bool active)
    {
        foreach (SceneObject? effect in SubEmitterEffects ?? [])
            if (effect != null)
                effect.SetActive(active);
    }
}
