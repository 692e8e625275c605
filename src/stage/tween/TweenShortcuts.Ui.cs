/*
 * Gives UI rectangles, graphics and controls extension methods that animate them. Most go through
 * On, which reads the property when the tween begins and then writes absolute values, so two such
 * tweens of the same property compete. Tweens of a single component or of alpha read the rest of
 * the value again at each step and leave it as it is. Jump, punch, shake and the blendable colour
 * add displacements or differences to the present value instead.
 */
using Stage;
using Stage.UI;

namespace Tweening;

// Tweens of UI rectangles, graphics and controls.
public static partial class TweenShortcuts
{
    // Rectangles
    public static TweenerCore<Vector2> TweenAnchoredPosition(this RectNode node, Vector2 end, float duration) =>
        On(node, () => node.AnchoredPosition, v => node.AnchoredPosition = v, end, duration);

    /// <summary>
    /// Y is taken from the node at each step, not remembered from the start, so a tween of Y can
    /// run beside this one. Halfway from X 10 to 30 on a linear ease, it writes X 20 and whatever Y
    /// is then.
    /// </summary>
    public static TweenerCore<float> TweenAnchoredPositionX(this RectNode node, float end, float duration) =>
        On(
            node,
            () => node.AnchoredPosition.X,
            v => node.AnchoredPosition = node.AnchoredPosition with { X = v },
            end,
            duration
        );

    /// <summary>
    /// Replaces Y alone, so it can have another ease or duration than a tween of X on the same
    /// node.
    /// </summary>
    public static TweenerCore<float> TweenAnchoredPositionY(this RectNode node, float end, float duration) =>
        On(
            node,
            () => node.AnchoredPosition.Y,
            v => node.AnchoredPosition = node.AnchoredPosition with { Y = v },
            end,
            duration
        );

    public static TweenerCore<Vector3> TweenAnchoredPosition3D(this RectNode node, Vector3 end, float duration) =>
        On(node, () => node.AnchoredPosition3D, v => node.AnchoredPosition3D = v, end, duration);

    public static TweenerCore<Vector2> TweenAnchorMin(this RectNode node, Vector2 end, float duration) =>
        On(node, () => node.AnchorMin, v => node.AnchorMin = v, end, duration);

    public static TweenerCore<Vector2> TweenAnchorMax(this RectNode node, Vector2 end, float duration) =>
        On(node, () => node.AnchorMax, v => node.AnchorMax = v, end, duration);

    public static TweenerCore<Vector2> TweenPivot(this RectNode node, Vector2 end, float duration) =>
        On(node, () => node.Pivot, v => node.Pivot = v, end, duration);

    public static TweenerCore<Vector2> TweenSizeDelta(this RectNode node, Vector2 end, float duration) =>
        On(node, () => node.SizeDelta, v => node.SizeDelta = v, end, duration);

    /// <summary>
    /// The first function adds its argument to the position, so it has to be given steps and not
    /// positions. The second works out the remaining way only when it is called, from where the
    /// node is then.
    /// </summary>
    public static Sequence TweenAnchoredJump(this RectNode node, Vector2 end, float power, int jumps, float duration) =>
        Jump(node, v => node.AnchoredPosition += (Vector2)v, () => end - node.AnchoredPosition, power, jumps, duration);

    /// <summary>
    /// The tween is of a Vector3 because Tweens.Punch works only with that type. The displacement
    /// is the direction times a sine that fades out. With 10 swings and a direction of 10, it is
    /// 9.5 at share 0.05 and -8.5 times the elasticity at share 0.15, so an elasticity of 0 never
    /// swings to the other side.
    /// </summary>
    public static TweenerCore<Vector3> PunchAnchoredPosition(
        this RectNode node,
        Vector2 direction,
        float duration,
        int swings = 10,
        float elasticity = 1f
    ) =>
        Own(
            node,
            Tweens.Punch(
                () => node.AnchoredPosition,
                v => node.AnchoredPosition = v,
                direction,
                duration,
                swings,
                elasticity
            )
        );

    /// <summary>
    /// The number of steps is the duration times perSecond, rounded up and at least 2. Half a
    /// second at 10 makes 5 steps, with random jolts at steps 1 to 4 and none at either end, so the
    /// node starts and finishes without displacement.
    /// </summary>
    public static TweenerCore<Vector3> ShakeAnchoredPosition(
        this RectNode node,
        float duration,
        Vector2 strength,
        int perSecond = 10,
        bool fadeOut = true
    ) =>
        Own(
            node,
            Tweens.Shake(
                () => node.AnchoredPosition,
                v => node.AnchoredPosition = v,
                duration,
                strength,
                perSecond,
                fadeOut
            )
        );

    // Graphics and controls
    public static TweenerCore<float> TweenFade(this CanvasGroup group, float alpha, float duration) =>
        On(group, () => group.Alpha, v => group.Alpha = v, alpha, duration);

    public static TweenerCore<Color> TweenColor(this Graphic graphic, Color end, float duration) =>
        On(graphic, () => graphic.Color, v => graphic.Color = v, end, duration);

    /// <summary>Goes through the colours of a gradient, whatever colour the graphic has now.</summary>
    public static TweenerCore<float> TweenGradient(this Graphic graphic, Gradient gradient, float duration)
    {
        // The tween runs over this progress from 0 to 1, because a place in the gradient cannot be
        // read back from the graphic's colour.
        float at = 0f;
        // The assignment inside the call stores the progress as well as using it, so that the
        // getter reports the current place. ChangeEndValue with fromNow needs that to go on from
        // there.
        return On(graphic, () => at, v => graphic.Color = gradient.Evaluate(at = v), 1f, duration);
    }

    public static TweenerCore<float> TweenFade(this Graphic graphic, float alpha, float duration) =>
        On(graphic, () => graphic.Color.A, v => graphic.Color = graphic.Color.WithAlpha(v), alpha, duration);

    /// <summary>
    /// The difference is taken when this method is called, not when the tween begins. From red 0.2
    /// to 1 it is 0.8, and a step from 0.3 to 0.5 of it adds 0.2. The graphic therefore reaches the
    /// end colour only if nothing else changes it after the call.
    /// </summary>
    public static TweenerCore<Color> TweenBlendableColor(this Graphic graphic, Color end, float duration) =>
        Blend(
            graphic,
            Color.Clear,
            end + graphic.Color * -1f,
            duration,
            (next, last) => graphic.Color += next + last * -1f
        );

    public static TweenerCore<float> TweenFillAmount(this Image image, float end, float duration) =>
        On(image, () => image.FillAmount, v => image.FillAmount = v, end, duration);

    /// <summary>
    /// SetOptions(true) rounds what is written: from 0 to 10 at an eased progress of 0.26, the
    /// slider gets 3 instead of 2.6.
    /// </summary>
    public static TweenerCore<float> TweenValue(this Slider slider, float end, float duration) =>
        On(slider, () => slider.Value, v => slider.Value = v, end, duration);

    /// <summary>Writes the text letter by letter over the old one.</summary>
    public static TweenerCore<string> TweenText(this Text text, string end, float duration) =>
        On(text, () => text.TextValue, v => text.TextValue = v, end, duration);

    public static TweenerCore<Vector2> TweenNormalizedPosition(this ScrollView view, Vector2 end, float duration) =>
        On(view, () => view.NormalizedPosition, v => view.NormalizedPosition = v, end, duration);

    /// <summary>
    /// Joins two separate numbers into one vector, so that a single tween drives both and
    /// SetOptions can keep either.
    /// </summary>
    public static TweenerCore<Vector2> TweenPreferredSize(this LayoutElement element, Vector2 end, float duration) =>
        On(
            element,
            () => new(element.PreferredWidth, element.PreferredHeight),
            v => (element.PreferredWidth, element.PreferredHeight) = (v.X, v.Y),
            end,
            duration
        );
}
