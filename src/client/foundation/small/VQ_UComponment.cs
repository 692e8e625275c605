/*
 * Holds an owner reference and a switch whose setter calls OnEnable or OnDisable only when the
 * value changes.
 */
namespace VQ.Base;

/// <summary>A part of any object that can be switched on and off.</summary>
public class VQ_UComponment(object? owner = null)
{
    private object? _Owner = owner;
    /// <summary>
    /// Starts as true without a call to OnEnable, so the first hook the setter can trigger is
    /// OnDisable.
    /// </summary>
    private bool _Enable = true;

    public object? Owner => _Owner;

    public bool Enable
    {
        get => _Enable;
        set
        {
            if (_Enable == value)
                return;
            _Enable = value;
            if (value)
                OnEnable();
            else
                OnDisable();
        }
    }

    public virtual void OnEnable() { }

    public virtual void OnDisable() { }

    public virtual void OnDestroy() => _Owner = null;
}
