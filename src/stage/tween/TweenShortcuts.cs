using Stage;
using Stage.UI;

namespace Tweening;

public enum RotateMode
{
    /// <summary>The shortest way round.</summary>
    Fast,
    /// <summary>Angle by angle, so 0 to 360 turns once.</summary>
    FastBeyond360,
    /// <summary>Turns by the angles, about the world's axes.</summary>
    WorldAxisAdd,
    /// <summary>Turns by the angles, about the object's own axes.</summary>
    LocalAxisAdd,
}

/// <summary>Axes that a tween leaves alone.</summary>
[Flags]
public enum AxisConstraint { None = 0, X = 2, Y = 4, Z = 8, W = 16 }

/// <summary>Tweens of objects' own properties. The object is the tween's target: with it the tween ends, and by it it is found.</summary>
public static class TweenShortcuts
{
    // Control of all tweens of an object.
    public static int PlayTweens(this StageObject target) => Tweens.Play(target);
    public static int PlayTweensForward(this StageObject target) => Tweens.PlayForward(target);
    public static int PlayTweensBackwards(this StageObject target) => Tweens.PlayBackwards(target);
    public static int PauseTweens(this StageObject target) => Tweens.Pause(target);
    public static int TogglePauseTweens(this StageObject target) => Tweens.TogglePause(target);
    public static int FlipTweens(this StageObject target) => Tweens.Flip(target);
    public static int RestartTweens(this StageObject target, bool includeDelay = true) => Tweens.Restart(target, includeDelay);
    public static int RewindTweens(this StageObject target, bool includeDelay = true) => Tweens.Rewind(target, includeDelay);
    public static int GotoInTweens(this StageObject target, float seconds, bool andPlay = false) => Tweens.Goto(target, seconds, andPlay);
    public static int CompleteTweens(this StageObject target) => Tweens.Complete(target);
    public static int KillTweens(this StageObject target, bool complete = false) => Tweens.Kill(target, complete);

    private static TweenerCore<T> On<T>(StageObject target, TweenGetter<T> getter, TweenSetter<T> setter, T end, float duration)
    {
        TweenerCore<T> tween = Tweens.To(getter, setter, end, duration);
        tween.Target = target;
        return tween;
    }

    /// <summary>Adds to a value step by step, so that several such tweens and other changes join into one movement.</summary>
    private static TweenerCore<T> Blend<T>(StageObject target, T zero, T by, float duration, Action<T, T> addStep)
    {
        T sum = zero;
        return On(target, () => sum, next => { addStep(next, sum); sum = next; }, by, duration);
    }

    // Places
    public static TweenerCore<Vector3> TweenPosition(this SceneNode node, Vector3 end, float duration) => On(node, () => node.Position, v => node.Position = v, end, duration);
    public static TweenerCore<float> TweenPositionX(this SceneNode node, float end, float duration) => On(node, () => node.Position.X, v => node.Position = node.Position with { X = v }, end, duration);
    public static TweenerCore<float> TweenPositionY(this SceneNode node, float end, float duration) => On(node, () => node.Position.Y, v => node.Position = node.Position with { Y = v }, end, duration);
    public static TweenerCore<float> TweenPositionZ(this SceneNode node, float end, float duration) => On(node, () => node.Position.Z, v => node.Position = node.Position with { Z = v }, end, duration);
    public static TweenerCore<Vector3> TweenLocalPosition(this SceneNode node, Vector3 end, float duration) => On(node, () => node.LocalPosition, v => node.LocalPosition = v, end, duration);
    public static TweenerCore<float> TweenLocalPositionX(this SceneNode node, float end, float duration) => On(node, () => node.LocalPosition.X, v => node.LocalPosition = node.LocalPosition with { X = v }, end, duration);
    public static TweenerCore<float> TweenLocalPositionY(this SceneNode node, float end, float duration) => On(node, () => node.LocalPosition.Y, v => node.LocalPosition = node.LocalPosition with { Y = v }, end, duration);
    public static TweenerCore<float> TweenLocalPositionZ(this SceneNode node, float end, float duration) => On(node, () => node.LocalPosition.Z, v => node.LocalPosition = node.LocalPosition with { Z = v }, end, duration);
    public static TweenerCore<Vector3> TweenBlendablePosition(this SceneNode node, Vector3 by, float duration) => Blend(node, Vector3.Zero, by, duration, (next, last) => node.Position += next - last);
    public static TweenerCore<Vector3> TweenBlendableLocalPosition(this SceneNode node, Vector3 by, float duration) => Blend(node, Vector3.Zero, by, duration, (next, last) => node.LocalPosition += next - last);

    /// <summary>Leads the node from where it stands through points of the world, at an even speed before the ease.</summary>
    public static TweenerCore<Vector3> TweenPath(this SceneNode node, Vector3[] points, float duration, PathType type = PathType.Linear, PathMode mode = PathMode.Full3D, int resolution = 10, bool isClosed = false) =>
        Along(On(node, () => node.Position, v => node.Position = v, Vector3.Zero, duration), points, type, mode, resolution, isClosed);
    /// <summary>The same through points of the parent's space.</summary>
    public static TweenerCore<Vector3> TweenLocalPath(this SceneNode node, Vector3[] points, float duration, PathType type = PathType.Linear, PathMode mode = PathMode.Full3D, int resolution = 10, bool isClosed = false) =>
        Along(On(node, () => node.LocalPosition, v => node.LocalPosition = v, Vector3.Zero, duration), points, type, mode, resolution, isClosed);

    private static TweenerCore<Vector3> Along(TweenerCore<Vector3> tween, Vector3[] points, PathType type, PathMode mode, int resolution, bool isClosed)
    {
        TweenPath? path = null;
        tween.Way = (start, share) =>
        {
            path ??= new([start, .. points], type, resolution, isClosed);
            Vector3 at = path.Point(share);
            return mode switch { PathMode.TopDown2D => at with { Y = start.Y }, PathMode.Sidescroller2D => at with { Z = start.Z }, _ => at };
        };
        return tween;
    }

    /// <summary>Moves to a place in leaps.</summary>
    public static Sequence TweenJump(this SceneNode node, Vector3 end, float power, int jumps, float duration) => Jump(node, v => node.Position += v, () => end - node.Position, power, jumps, duration);
    public static Sequence TweenLocalJump(this SceneNode node, Vector3 end, float power, int jumps, float duration) => Jump(node, v => node.LocalPosition += v, () => end - node.LocalPosition, power, jumps, duration);

    private static Sequence Jump(StageObject target, Action<Vector3> move, Func<Vector3> way, float power, int jumps, float duration)
    {
        Vector3? whole = null;
        Vector3 done = Vector3.Zero;
        Sequence sequence = Tweens.Sequence().Append(On(target, () => 0f, share =>
        {
            Vector3 way3 = whole ??= way();
            float leap = share * Math.Max(1, jumps) % 1f;
            Vector3 next = share >= 1f ? way3 : way3 * share + Vector3.Up * (power * 4f * leap * (1f - leap));
            move(next - done);
            done = next;
        }, 1f, duration).SetEase(Ease.Linear));
        sequence.Target = target;
        return sequence;
    }

    // Rotations
    public static Tweener TweenRotation(this SceneNode node, Vector3 end, float duration, RotateMode mode = RotateMode.Fast) =>
        Turn(node, () => node.Rotation, q => node.Rotation = q, () => node.EulerAngles, end, duration, mode);
    public static Tweener TweenLocalRotation(this SceneNode node, Vector3 end, float duration, RotateMode mode = RotateMode.Fast) =>
        Turn(node, () => node.LocalRotation, q => node.LocalRotation = q, () => node.LocalEulerAngles, end, duration, mode);
    public static TweenerCore<Quaternion> TweenRotationQuaternion(this SceneNode node, Quaternion end, float duration) => On(node, () => node.Rotation, q => node.Rotation = q, end, duration);
    public static TweenerCore<Quaternion> TweenLocalRotationQuaternion(this SceneNode node, Quaternion end, float duration) => On(node, () => node.LocalRotation, q => node.LocalRotation = q, end, duration);
    public static TweenerCore<Vector3> TweenBlendableRotation(this SceneNode node, Vector3 by, float duration) =>
        Blend(node, Vector3.Zero, by, duration, (next, last) => node.Rotation *= Quaternion.Euler(last).Inverse * Quaternion.Euler(next));

    private static Tweener Turn(SceneNode node, TweenGetter<Quaternion> getter, TweenSetter<Quaternion> setter, TweenGetter<Vector3> angles, Vector3 end, float duration, RotateMode mode)
    {
        if (mode == RotateMode.Fast) return On(node, getter, setter, Quaternion.Euler(end), duration);
        if (mode == RotateMode.FastBeyond360) return On(node, angles, v => setter(Quaternion.Euler(v)), end, duration);
        Quaternion? start = null;
        return On(node, () => Vector3.Zero, turned =>
        {
            Quaternion from = start ??= getter();
            setter(mode == RotateMode.WorldAxisAdd ? Quaternion.Euler(turned) * from : from * Quaternion.Euler(turned));
        }, end, duration);
    }

    /// <summary>Turns the node's forward side towards a point of the world.</summary>
    public static TweenerCore<Quaternion> TweenLookAt(this SceneNode node, Vector3 towards, float duration, AxisConstraint keep = AxisConstraint.None)
    {
        Vector3 way = towards - node.Position;
        if (keep.HasFlag(AxisConstraint.X)) way.X = 0f;
        if (keep.HasFlag(AxisConstraint.Y)) way.Y = 0f;
        if (keep.HasFlag(AxisConstraint.Z)) way.Z = 0f;
        return node.TweenRotationQuaternion(way == Vector3.Zero ? node.Rotation : Quaternion.LookRotation(way), duration);
    }

    // Scales
    public static TweenerCore<Vector3> TweenScale(this SceneNode node, Vector3 end, float duration) => On(node, () => node.LocalScale, v => node.LocalScale = v, end, duration);
    public static TweenerCore<Vector3> TweenScale(this SceneNode node, float end, float duration) => node.TweenScale(new Vector3(end, end, end), duration);
    public static TweenerCore<float> TweenScaleX(this SceneNode node, float end, float duration) => On(node, () => node.LocalScale.X, v => node.LocalScale = node.LocalScale with { X = v }, end, duration);
    public static TweenerCore<float> TweenScaleY(this SceneNode node, float end, float duration) => On(node, () => node.LocalScale.Y, v => node.LocalScale = node.LocalScale with { Y = v }, end, duration);
    public static TweenerCore<float> TweenScaleZ(this SceneNode node, float end, float duration) => On(node, () => node.LocalScale.Z, v => node.LocalScale = node.LocalScale with { Z = v }, end, duration);
    public static TweenerCore<Vector3> TweenBlendableScale(this SceneNode node, Vector3 by, float duration) => Blend(node, Vector3.Zero, by, duration, (next, last) => node.LocalScale += next - last);

    // Punches and shakes
    public static TweenerCore<Vector3> PunchPosition(this SceneNode node, Vector3 direction, float duration, int swings = 10, float elasticity = 1f) => Own(node, Tweens.Punch(() => node.LocalPosition, v => node.LocalPosition = v, direction, duration, swings, elasticity));
    public static TweenerCore<Vector3> PunchRotation(this SceneNode node, Vector3 angles, float duration, int swings = 10, float elasticity = 1f) => Own(node, Tweens.Punch(() => node.LocalEulerAngles, v => node.LocalEulerAngles = v, angles, duration, swings, elasticity));
    public static TweenerCore<Vector3> PunchScale(this SceneNode node, Vector3 by, float duration, int swings = 10, float elasticity = 1f) => Own(node, Tweens.Punch(() => node.LocalScale, v => node.LocalScale = v, by, duration, swings, elasticity));
    public static TweenerCore<Vector3> ShakePosition(this SceneNode node, float duration, Vector3 strength, int perSecond = 10, bool fadeOut = true) => Own(node, Tweens.Shake(() => node.LocalPosition, v => node.LocalPosition = v, duration, strength, perSecond, fadeOut));
    public static TweenerCore<Vector3> ShakeRotation(this SceneNode node, float duration, Vector3 strength, int perSecond = 10, bool fadeOut = true) => Own(node, Tweens.Shake(() => node.LocalEulerAngles, v => node.LocalEulerAngles = v, duration, strength, perSecond, fadeOut));
    public static TweenerCore<Vector3> ShakeScale(this SceneNode node, float duration, Vector3 strength, int perSecond = 10, bool fadeOut = true) => Own(node, Tweens.Shake(() => node.LocalScale, v => node.LocalScale = v, duration, strength, perSecond, fadeOut));

    private static TweenerCore<Vector3> Own(StageObject target, TweenerCore<Vector3> tween) { tween.Target = target; return tween; }

    // Rectangles
    public static TweenerCore<Vector2> TweenAnchoredPosition(this RectNode node, Vector2 end, float duration) => On(node, () => node.AnchoredPosition, v => node.AnchoredPosition = v, end, duration);
    public static TweenerCore<float> TweenAnchoredPositionX(this RectNode node, float end, float duration) => On(node, () => node.AnchoredPosition.X, v => node.AnchoredPosition = node.AnchoredPosition with { X = v }, end, duration);
    public static TweenerCore<float> TweenAnchoredPositionY(this RectNode node, float end, float duration) => On(node, () => node.AnchoredPosition.Y, v => node.AnchoredPosition = node.AnchoredPosition with { Y = v }, end, duration);
    public static TweenerCore<Vector3> TweenAnchoredPosition3D(this RectNode node, Vector3 end, float duration) => On(node, () => node.AnchoredPosition3D, v => node.AnchoredPosition3D = v, end, duration);
    public static TweenerCore<Vector2> TweenAnchorMin(this RectNode node, Vector2 end, float duration) => On(node, () => node.AnchorMin, v => node.AnchorMin = v, end, duration);
    public static TweenerCore<Vector2> TweenAnchorMax(this RectNode node, Vector2 end, float duration) => On(node, () => node.AnchorMax, v => node.AnchorMax = v, end, duration);
    public static TweenerCore<Vector2> TweenPivot(this RectNode node, Vector2 end, float duration) => On(node, () => node.Pivot, v => node.Pivot = v, end, duration);
    public static TweenerCore<Vector2> TweenSizeDelta(this RectNode node, Vector2 end, float duration) => On(node, () => node.SizeDelta, v => node.SizeDelta = v, end, duration);
    public static Sequence TweenAnchoredJump(this RectNode node, Vector2 end, float power, int jumps, float duration) => Jump(node, v => node.AnchoredPosition += (Vector2)v, () => end - node.AnchoredPosition, power, jumps, duration);
    public static TweenerCore<Vector3> PunchAnchoredPosition(this RectNode node, Vector2 direction, float duration, int swings = 10, float elasticity = 1f) => Own(node, Tweens.Punch(() => node.AnchoredPosition, v => node.AnchoredPosition = v, direction, duration, swings, elasticity));
    public static TweenerCore<Vector3> ShakeAnchoredPosition(this RectNode node, float duration, Vector2 strength, int perSecond = 10, bool fadeOut = true) => Own(node, Tweens.Shake(() => node.AnchoredPosition, v => node.AnchoredPosition = v, duration, strength, perSecond, fadeOut));

    // Materials
    public static TweenerCore<Color> TweenColor(this SceneMaterial material, Color end, float duration, string property = "_Color") => On(material, () => material.GetColor(property), v => material.SetColor(property, v), end, duration);
    public static TweenerCore<float> TweenFade(this SceneMaterial material, float alpha, float duration, string property = "_Color") => On(material, () => material.GetColor(property).A, v => material.SetColor(property, material.GetColor(property).WithAlpha(v)), alpha, duration);
    public static TweenerCore<float> TweenFloat(this SceneMaterial material, float end, string property, float duration) => On(material, () => material.GetFloat(property), v => material.SetFloat(property, v), end, duration);
    public static TweenerCore<Vector4> TweenVector(this SceneMaterial material, Vector4 end, string property, float duration) => On(material, () => material.GetVector(property), v => material.SetVector(property, v), end, duration);
    /// <summary>Moves a texture over the surface.</summary>
    public static TweenerCore<Vector2> TweenOffset(this SceneMaterial material, Vector2 end, float duration, string texture = "_MainTex") =>
        On(material, () => material.GetVector(texture + "_ST") is var st ? new Vector2(st.Z, st.W) : default, v => material.SetVector(texture + "_ST", material.GetVector(texture + "_ST") with { Z = v.X, W = v.Y }), end, duration);
    public static TweenerCore<Vector2> TweenTiling(this SceneMaterial material, Vector2 end, float duration, string texture = "_MainTex") =>
        On(material, () => material.GetVector(texture + "_ST") is var st ? new Vector2(st.X, st.Y) : default, v => material.SetVector(texture + "_ST", material.GetVector(texture + "_ST") with { X = v.X, Y = v.Y }), end, duration);

    // Cameras and lights
    public static TweenerCore<float> TweenFieldOfView(this Camera camera, float end, float duration) => On(camera, () => camera.FieldOfView, v => camera.FieldOfView = v, end, duration);
    public static TweenerCore<float> TweenOrthographicSize(this Camera camera, float end, float duration) => On(camera, () => camera.OrthographicSize, v => camera.OrthographicSize = v, end, duration);
    public static TweenerCore<float> TweenNearClip(this Camera camera, float end, float duration) => On(camera, () => camera.NearClip, v => camera.NearClip = v, end, duration);
    public static TweenerCore<float> TweenFarClip(this Camera camera, float end, float duration) => On(camera, () => camera.FarClip, v => camera.FarClip = v, end, duration);
    public static TweenerCore<Color> TweenColor(this Camera camera, Color end, float duration) => On(camera, () => camera.BackgroundColor, v => camera.BackgroundColor = v, end, duration);
    public static TweenerCore<Rect> TweenViewport(this Camera camera, Rect end, float duration) => On(camera, () => camera.Viewport, v => camera.Viewport = v, end, duration);
    public static TweenerCore<Vector3> ShakePosition(this Camera camera, float duration, Vector3 strength, int perSecond = 10, bool fadeOut = true) => Own(camera, camera.Node.ShakePosition(duration, strength, perSecond, fadeOut));
    public static TweenerCore<Vector3> ShakeRotation(this Camera camera, float duration, Vector3 strength, int perSecond = 10, bool fadeOut = true) => Own(camera, camera.Node.ShakeRotation(duration, strength, perSecond, fadeOut));
    public static TweenerCore<Color> TweenColor(this Light light, Color end, float duration) => On(light, () => light.Color, v => light.Color = v, end, duration);
    public static TweenerCore<float> TweenIntensity(this Light light, float end, float duration) => On(light, () => light.Intensity, v => light.Intensity = v, end, duration);
    public static TweenerCore<float> TweenShadowStrength(this Light light, float end, float duration) => On(light, () => light.ShadowStrength, v => light.ShadowStrength = v, end, duration);

    // The UI toolkit
    public static TweenerCore<float> TweenFade(this CanvasGroup group, float alpha, float duration) => On(group, () => group.Alpha, v => group.Alpha = v, alpha, duration);
    public static TweenerCore<Color> TweenColor(this Graphic graphic, Color end, float duration) => On(graphic, () => graphic.Color, v => graphic.Color = v, end, duration);
    public static TweenerCore<float> TweenFade(this Graphic graphic, float alpha, float duration) => On(graphic, () => graphic.Color.A, v => graphic.Color = graphic.Color.WithAlpha(v), alpha, duration);
    public static TweenerCore<Color> TweenBlendableColor(this Graphic graphic, Color end, float duration) => Blend(graphic, Color.Clear, end + graphic.Color * -1f, duration, (next, last) => graphic.Color += next + last * -1f);
    public static TweenerCore<float> TweenFillAmount(this Image image, float end, float duration) => On(image, () => image.FillAmount, v => image.FillAmount = v, end, duration);
    public static TweenerCore<float> TweenValue(this Slider slider, float end, float duration) => On(slider, () => slider.Value, v => slider.Value = v, end, duration);
    /// <summary>Writes the text letter by letter over the old one.</summary>
    public static TweenerCore<string> TweenText(this Text text, string end, float duration) => On(text, () => text.TextValue, v => text.TextValue = v, end, duration);
    public static TweenerCore<Vector2> TweenNormalizedPosition(this ScrollView view, Vector2 end, float duration) => On(view, () => view.NormalizedPosition, v => view.NormalizedPosition = v, end, duration);
    public static TweenerCore<Vector2> TweenPreferredSize(this LayoutElement element, Vector2 end, float duration) =>
        On(element, () => new(element.PreferredWidth, element.PreferredHeight), v => (element.PreferredWidth, element.PreferredHeight) = (v.X, v.Y), end, duration);
}
