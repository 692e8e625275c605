using System.Collections;
using VQ.Manager;

namespace SkillEditor;

/// <summary>
/// Plays one action between an attacker and a target, without the game's scripts. Space plays it, 0 stops it, and the
/// arrow keys move the pair. The object survives scene loads, and preview mode stays on after it is gone.
/// </summary>
public partial class ActionPreview : ScriptComponent
{
    private const int AttackerId = 1;
    private const int TargetId = 2;

    public SceneObject? attackHeroPrefab;
    public SceneObject? hitHeroPrefab;
    public SkillMag? skillMag;
    public float hitHeroOffsetX = 1f;

    [NotAuthored]
    public SceneObject? attackHero;

    [NotAuthored]
    public SceneObject? hitHero;

    /// <summary>Plays the action once, a second after each set-up.</summary>
    public bool playOnAwake = true;

    /// <summary>Makes <see cref="Play"/> leave the two models where they are.</summary>
    public bool IsCustomPostion;
    public Vector3 objScale = Vector3.One;

    /// <summary>Passed to voices as the sound parameter "IsMale".</summary>
    public bool isMale;

    /// <summary>The speed of the arrow keys, in units per second.</summary>
    public float moveSpeed = 3f;

    /// <summary>The game time of the last <see cref="Play"/>.</summary>
    private float timeStart;

    /// <summary>The position of the trigger that the next frame raises, if there is one.</summary>
    private Vector3? triggerpos;

    /// <summary>The attacker's player. It equals null while a scene loads.</summary>
    private ActionProcess? player;

    /// <summary>Plays the action from its beginning.</summary>
    public void Play()
    {
        timeStart = Time.Now;
        IsPlayOve = false;
        if (player == null)
            return;
        player.ClearAll();
        if (!IsCustomPostion)
            PlaceModels();
        player.AddAction(skillMag!.SkillInfo, hitHero!.Node.LocalPosition, 1, autoPlay: true);
        player.PlayAll();
        player.IsShake = true;
    }

    /// <summary>A routine that plays the queued actions after some seconds of game time.</summary>
    public IEnumerator DelayPlay(float seconds)
    {
        yield return new WaitForSeconds(seconds);
        if (player != null)
            player.PlayAll();
    }

    public void UpdateHitHeroPos(float x)
    {
        if (hitHero != null)
            hitHero.Node.LocalPosition = new(x, 0f, 0f);
    }

    protected override void WhenStarted()
    {
        Application.TargetFrameRate = 30;
        ActionProcess.PREVIEWMODE = true;
        KeepAcrossScenes(Owner);
        currentScene = 0;
        SetUp();
        timeStart = -1f;
    }

    protected override void EachFrame()
    {
        if (triggerpos is { } position && player != null)
            player.SetProcessTrigger(position);
        triggerpos = null;

        if (Input.GetKeyDown(KeyCode.Space))
            Play();
        else if (Input.GetKeyDown(KeyCode.Alpha0) && player != null)
            player.Stop();
        MoveByArrowKeys();
    }

    protected override void EachGuiPass()
    {
        if (GuiLayout.Button("Trigger"))
            triggerpos ??= new(1.47f, 1f, -1f);
        if (!loadingScene && GuiLayout.Button("加载下一个场景", 220f, 100f))
            LoadNextScene();
        if (!loadingScene && GuiLayout.Button("加载上一个场景", 220f, 100f))
            LoadBeforeScene();
        GuiLayout.BeginHorizontal();
        GuiLayout.Label("当前技能时间:");
        GuiLayout.Label(timeStart > 0f ? $"{Time.Now - timeStart:F4}" : "0");
        GuiLayout.EndHorizontal();
    }

    private void SetUp()
    {
        if (attackHeroPrefab == null || hitHeroPrefab == null || skillMag == null)
        {
            DebugLog.Error($"The preview {Name} needs attackHeroPrefab, hitHeroPrefab and skillMag.");
            return;
        }
        VQ_SoundManager.GetInstance().OnInit();

        attackHero = Spawn(attackHeroPrefab, AttackerId);
        player = attackHero.AddComponent<ActionProcess>();
        player.actorId = AttackerId;
        player.IsMainPlayer = true;
        StandInForScripts(player);
        player.IsPreview = true;
        player.AddAction(skillMag.SkillInfo, Vector3.Zero, -1);
        skillMag.ReferenceTransform = attackHero.Node;

        DestroyNow(hitHero);
        hitHero = Spawn(hitHeroPrefab, TargetId);
        PlaceModels();
        if (playOnAwake)
            StartRoutine(DelayPlay(1f));

        attackHero.GetOrAddComponent<MotionShadowController>().InitController();
        attackHero.GetOrAddComponent<CharacterEffectController>();
        hitHero.GetOrAddComponent<CharacterEffectController>();
    }

    private SceneObject Spawn(SceneObject template, int actorId)
    {
        SceneObject model = Instantiate(template, Node);
        model.Node.LocalScale = objScale;
        // A graph brings its own state machine, which would not know a flag that was set before it.
        if (model.TryGetComponent(out PlayableGraphBehaviour? graph))
            graph.Init();
        if (model.TryGetComponent(out Animator? animator))
            animator.SetBool("Fight", true);
        foreach (ColliderListener listener in model.GetComponentsInChildren<ColliderListener>())
        {
            listener.actorId = actorId;
            if (listener.Owner.TryGetComponent(out Collider? collider))
                collider.IsTrigger = false;
        }
        return model;
    }

    /// <summary>The two face each other along the x axis.</summary>
    private void PlaceModels()
    {
        attackHero!.Node.LocalPosition = Vector3.Zero;
        attackHero.Node.LocalEulerAngles = new(0f, 90f, 0f);
        UpdateHitHeroPos(hitHeroOffsetX);
        hitHero!.Node.LocalEulerAngles = new(0f, 270f, 0f);
    }

    private void MoveByArrowKeys()
    {
        float sideways = Held(KeyCode.RightArrow) - Held(KeyCode.LeftArrow);
        float ahead = Held(KeyCode.UpArrow) - Held(KeyCode.DownArrow);
        Camera? camera = Camera.Main;
        if (camera == null || (sideways, ahead) == (0f, 0f))
            return;
        Vector3 direction = camera.Node.Right * sideways + camera.Node.Forward * ahead;
        Node.Position += direction with { Y = 0f } * (moveSpeed * Time.Delta);

        static float Held(KeyCode key) => Input.GetKey(key) ? 1f : 0f;
    }
}
