using VQ.Manager;
using VQ.Skill;
using static SkillEditor.ActionEnum;

namespace SkillEditor;

// What the game's scripts do for an action player in live play.
public partial class ActionPreview
{
    private void StandInForScripts(ActionProcess process)
    {
        Animate(process);
        process.AddSkillAttackListener((attack, hit, _, _) => attack!.actorId != hit!.actorId);
        process.AddGetSkillInfoListener(LoadAction);
        process.AddOnGetTargetListener(_ => hitHero);
        process.AddSkillStartListener(_ => BeginExport());
        process.AddSkillRunningListener(_ => ExportFrame());
        process.AddSkillEndListener(_ => EndExport());
        process.AddHiddenWeaponListener((_, mode) => ShowWeapon(mode, false));
        process.AddShowWeaponListener((_, mode) => ShowWeapon(mode, true));
        process.AddWarningStartListener(_ => hitHero!.Node.Position);
        process.AddGetFixedTargetPositionListener((_, _) => hitHero != null ? hitHero.Node : null);
        process.AddPlaySKillVOListener(PlayVoice);
        process.AddGetHookListener((hook, _) => EffectHookManager.FindHook(process.Node, hook));
    }

    private static void Animate(ActionProcess process)
    {
        PlayableAnimator? playable = process.GetComponent<PlayableAnimator>();
        PlayableLayerAnimator? layered = process.GetComponent<PlayableLayerAnimator>();
        Animator? plain = process.GetComponent<Animator>();
        if (playable != null)
        {
            process.AddAnimationListener((state, exitTime, _) => playable.PlayByTimeAuto(state, exitTime));
            process.AddAnimationBoolListener((_, value) => playable.SetBool("Charging", value));
            process.AddAnimationSpeedListener(playable.SetSpeed);
        }
        else if (plain != null)
        {
            process.AddAnimationListener(
                layered != null
                    ? (state, exitTime, layer) => layered.PlayByTimeAuto(state, layer, exitTime)
                    : (state, _, _) => plain.Play(state)
            );
            process.AddAnimationBoolListener((_, value) => plain.SetBool("Charging", value));
            process.AddAnimationSpeedListener(speed => plain.Speed = speed);
        }
    }

    /// <summary>Returns null if there is no text asset of that name.</summary>
    private static ActionSkillInfoWraperV1? LoadAction(string name)
    {
        TextAsset? file = VQ_ResourceManager.LoadAsset<TextAsset>(name);
        if (file == null)
            return null;
        ActionSkillInfoWraperV1 action = new();
        action.FromMemoryStream(new(file.Bytes));
        return action;
    }

    private void ShowWeapon(ConcealModeE mode, bool shown)
    {
        string? name = mode switch
        {
            ConcealModeE.DOUBLE => "wpd",
            ConcealModeE.RIGHT => "wpr",
            ConcealModeE.LEFT => "wpl",
            _ => null,
        };
        SceneNode? weapon = name is null ? null : ActionProcess.FindObjWithRecursively(attackHero!.Node, name);
        if (weapon != null)
            weapon.Owner.SetActive(shown);
    }

    private void PlayVoice(string sound, SceneNode? speaker)
    {
        VQ_SoundManager sounds = VQ_SoundManager.GetInstance();
        sounds.AttachSound(sound, speaker);
        sounds.SetEventParameter(sound, speaker, "IsMale", isMale ? 1f : 0f);
    }
}
