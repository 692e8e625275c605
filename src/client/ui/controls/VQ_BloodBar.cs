using Stage.UI;
using Tweening;

namespace VQ.UI;

/// <summary>A health bar with a second slider that trails behind when health is lost.</summary>
public class VQ_BloodBar : VQ_ComponentBase
{
    private Slider? _uislider;
    private Slider? _uisliderTwo;

    /// <summary>The tween id, made unique per bar by appending the instance id.</summary>
    [Authored]
    private string tweenKey = "key";

    /// <summary>The duration of the trailing animation, in seconds.</summary>
    [Authored]
    private float time = 0.8f;

    public float Value { get; set; }

    protected override void WhenCreated()
    {
        _uislider = VQ_Base.FindProperty<Slider>(Node, "BloodSlider");
        _uisliderTwo = VQ_Base.FindProperty<Slider>(Node, "BloodSlider/SliderTwo");
        tweenKey += InstanceId;
    }

    public void SetValue(float v)
    {
        Value = v;
        _uislider!.Value = v;
        if (_uisliderTwo == null)
            return;
        if (_uislider.Value > _uisliderTwo.Value)
            _uisliderTwo.Value = v;
        else if (_uisliderTwo.Value > _uislider.Value)
            DoAnimation(v);
    }

    /// <summary>Sets both sliders without animation.</summary>
    public void InitValue(float v)
    {
        _uislider!.Value = v;
        if (_uisliderTwo != null)
            _uisliderTwo.Value = v;
    }

    public void Refresh() => _uislider!.Value = Value;

    public float GetValue() => _uislider!.Value;

    public float GetValue2() => _uisliderTwo!.Value;

    public void DoAnimation(float endValue)
    {
        Tweens.Kill(tweenKey);
        _uisliderTwo!.TweenValue(endValue, time).SetEase(Ease.Linear).SetId(tweenKey);
    }

    public void SetBackGround() { }

    public void SetFillImage() { }

    protected override void WhenDestroyed() => Tweens.Kill(tweenKey);
}
