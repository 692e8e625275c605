/*
 * Works on one animator parameter in a mode chosen by m_ConditionNameType. Start finds the
 * animator and checks that the parameter exists. The integer mode is decided there, once; the key
 * mode sets _IsValidParameter, which lets Update and End carry on with the parameter. Reset clears
 * both fields for the next use.
 */
using static SkillEditor.ActionEnum;

/// <summary>
/// Either compares an integer parameter of the character's animator and breaks off the action if the comparison holds,
/// or mirrors the skill's combo key into a Boolean parameter.
/// </summary>
public sealed class ProcessCondition : ProcessBase
{
    private Animator? _Animator;
    private bool _IsValidParameter;

    private string Parameter => commandInfo.m_ConditionName.Trim();

    public override void Start()
    {
        _Animator = transform != null ? transform.GetComponent<Animator>() : null;
        // Without the animator or the parameter the command does nothing at all: _IsValidParameter
        // stays false, so End sends no ConditionEnd either.
        if (_Animator == null || !Array.Exists(_Animator.Parameters, parameter => parameter.Name == Parameter))
            return;
        switch ((ConditionNameType)commandInfo.m_ConditionNameType)
        {
            // The comparison is part of the case, so when it fails no case matches and the action
            // runs on.
            case ConditionNameType.AnimationParameters when Holds(_Animator.GetInteger(Parameter)):
                IsBreak = true;
                _Animator.SetTrigger(commandInfo.m_ConditionTriggerName);
                break;
            case ConditionNameType.KeyPad:
                _IsValidParameter = true;
                // A preview starts with the parameter true. Live play starts with false, and
                // Update raises it on the key event.
                SetParameter(ActionProcess.PREVIEWMODE);
                break;
        }
    }

    public override void Update()
    {
        if (_IsValidParameter && ActionProcess.GetComoTriggerEvent(skillId))
            SetParameter(true);
    }

    public override void End()
    {
        if (!_IsValidParameter)
            return;
        if (ActionProcess.GetComoTriggerEvent(skillId))
            SetParameter(false);
        actionProcess.ConditionEnd(skillId);
    }

    /// <summary>
    /// With GreaterEqual and a m_ConditionIntV of 3, a value of 3 holds and 2 does not. An unknown
    /// type never holds, so it cannot break the action.
    /// </summary>
    private bool Holds(int value) =>
        (ConditionType)commandInfo.m_ConditionType switch
        {
            ConditionType.Equal => value == commandInfo.m_ConditionIntV,
            ConditionType.Greater => value > commandInfo.m_ConditionIntV,
            ConditionType.Less => value < commandInfo.m_ConditionIntV,
            ConditionType.GreaterEqual => value >= commandInfo.m_ConditionIntV,
            ConditionType.LessEqual => value <= commandInfo.m_ConditionIntV,
            _ => false,
        };

    private void SetParameter(bool value)
    {
        if (_Animator != null)
            _Animator.SetBool(Parameter, value);
    }

    public override void Reset()
    {
        _Animator = null;
        _IsValidParameter = false;
        base.Reset();
    }

    public override void StoreProcess() => Pools.processConditionPool.Recycle(this);
}
