using VQ.AB;

/// <summary>Shows a small effect where the player touches the screen. Three touches can show at a time.</summary>
public class VQ_ClickFeedbackManager : VQ_SingletonSceneObject<VQ_ClickFeedbackManager>
{
    private const string EFFECT_NAME = "Ui_PingMuDianJi";
    private const int EFFECT_COUNT = 3;
    private const int AboveAll = 1000;

    private readonly ParticleSystem?[] effects = new ParticleSystem?[EFFECT_COUNT];

    protected override void WhenCreated()
    {
        Canvas canvas = Owner.AddComponent<Canvas>();
        (canvas.RenderMode, canvas.SortingOrder) = (CanvasRenderMode.Overlay, AboveAll);
        SceneObject? template = VQ.Manager.VQ_ResourceManager.LoadAsset<SceneObject>(EFFECT_NAME);
        if (template == null)
            return;
        for (int i = 0; i < EFFECT_COUNT; i++)
            effects[i] = VQ_SceneObject_AB.InstantiateLua(template, Node)!.GetComponentInChildren<ParticleSystem>(true);
    }

    protected override void EachFrame()
    {
        if (!Input.GetMouseButtonDown(0))
            return;
        ParticleSystem? free = Array.Find(effects, effect => effect != null && effect.IsStopped);
        if (free == null)
            return;
        Vector3 at = Input.MousePosition;
        if (free.Node is RectNode rect)
            rect.AnchoredPosition = new(at.X - Screen.Width / 2f, at.Y - Screen.Height / 2f);
        free.Play();
    }
}
