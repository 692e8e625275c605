/*
 * Gives materials, cameras and lights extension methods that animate one property. Most hand On a
 * getter and a setter; On builds the tween through Tweens.To and sets the object as its target.
 * The tween reads the getter when it begins, unless a start value was set, and then writes eased
 * values through the setter. The blendable light colour goes through Blend instead and adds
 * increments, and the camera shakes act on the camera's node.
 */
using Stage;

namespace Tweening;

// Tweens of materials, cameras and lights.
public static partial class TweenShortcuts
{
    // Materials
    public static TweenerCore<Color> TweenColor(
        this SceneMaterial material,
        Color end,
        float duration,
        string property = "_Color"
    ) => On(material, () => material.GetColor(property), v => material.SetColor(property, v), end, duration);

    /// <summary>
    /// The setter reads the colour again at each step and replaces only its alpha, so changes that
    /// other code makes to red, green and blue meanwhile survive. Halfway from alpha 1 to 0 on a
    /// linear ease, a red material gets red with alpha 0.5.
    /// </summary>
    public static TweenerCore<float> TweenFade(
        this SceneMaterial material,
        float alpha,
        float duration,
        string property = "_Color"
    ) =>
        On(
            material,
            () => material.GetColor(property).A,
            v => material.SetColor(property, material.GetColor(property).WithAlpha(v)),
            alpha,
            duration
        );

    /// <summary>
    /// The property name has no default here and stands before the duration, unlike in TweenColor
    /// and TweenFade.
    /// </summary>
    public static TweenerCore<float> TweenFloat(
        this SceneMaterial material,
        float end,
        string property,
        float duration
    ) => On(material, () => material.GetFloat(property), v => material.SetFloat(property, v), end, duration);

    /// <summary>
    /// Each step writes the whole vector. To leave components to other code, name them in
    /// SetOptions, which makes the tween put back their current values instead of its own.
    /// </summary>
    public static TweenerCore<Vector4> TweenVector(
        this SceneMaterial material,
        Vector4 end,
        string property,
        float duration
    ) => On(material, () => material.GetVector(property), v => material.SetVector(property, v), end, duration);

    /// <summary>Tweens a texture's offset, which scrolls it over the surface.</summary>
    public static TweenerCore<Vector2> TweenOffset(
        this SceneMaterial material,
        Vector2 end,
        float duration,
        string texture = "_MainTex"
    ) =>
        On(
            material,
            () => material.GetVector(texture + "_ST") is var st ? new Vector2(st.Z, st.W) : default,
            v => material.SetVector(texture + "_ST", material.GetVector(texture + "_ST") with { Z = v.X, W = v.Y }),
            end,
            duration
        );

    /// <summary>
    /// The vector holds the tiling in X and Y and the offset in Z and W. The setter reads it again
    /// and replaces X and Y alone, so a TweenOffset can run on the same texture. From (1, 1, 0.5,
    /// 0) towards a tiling of (2, 2), the halfway value is (1.5, 1.5, 0.5, 0).
    /// </summary>
    public static TweenerCore<Vector2> TweenTiling(
        this SceneMaterial material,
        Vector2 end,
        float duration,
        string texture = "_MainTex"
    ) =>
        On(
            material,
            () => material.GetVector(texture + "_ST") is var st ? new Vector2(st.X, st.Y) : default,
            v => material.SetVector(texture + "_ST", material.GetVector(texture + "_ST") with { X = v.X, Y = v.Y }),
            end,
            duration
        );

    // Cameras and lights
    public static TweenerCore<float> TweenFieldOfView(this Camera camera, float end, float duration) =>
        On(camera, () => camera.FieldOfView, v => camera.FieldOfView = v, end, duration);

    /// <summary>
    /// Nothing here clamps the value, so an ease that overshoots goes past the end: from 5 to 10,
    /// an eased progress of 1.1 writes 10.5.
    /// </summary>
    public static TweenerCore<float> TweenOrthographicSize(this Camera camera, float end, float duration) =>
        On(camera, () => camera.OrthographicSize, v => camera.OrthographicSize = v, end, duration);

    public static TweenerCore<float> TweenNearClip(this Camera camera, float end, float duration) =>
        On(camera, () => camera.NearClip, v => camera.NearClip = v, end, duration);

    public static TweenerCore<float> TweenFarClip(this Camera camera, float end, float duration) =>
        On(camera, () => camera.FarClip, v => camera.FarClip = v, end, duration);

    public static TweenerCore<Color> TweenColor(this Camera camera, Color end, float duration) =>
        On(camera, () => camera.BackgroundColor, v => camera.BackgroundColor = v, end, duration);

    /// <summary>
    /// Position and size are interpolated separately. Halfway from (0, 0, 1, 1) to (0.5, 0, 0.5, 1)
    /// the viewport is (0.25, 0, 0.75, 1). SetOptions has no effect on rectangles, as neither
    /// snapping nor kept axes handle them.
    /// </summary>
    public static TweenerCore<Rect> TweenViewport(this Camera camera, Rect end, float duration) =>
        On(camera, () => camera.Viewport, v => camera.Viewport = v, end, duration);

    /// <summary>Tweens the viewport in pixels.</summary>
    public static TweenerCore<Rect> TweenPixelRect(this Camera camera, Rect end, float duration) =>
        On(camera, () => camera.PixelRect, v => camera.PixelRect = v, end, duration);

    public static TweenerCore<float> TweenAspect(this Camera camera, float end, float duration) =>
        On(camera, () => camera.Aspect, v => camera.Aspect = v, end, duration);

    public static TweenerCore<Vector3> ShakePosition(
        this Camera camera,
        float duration,
        Vector3 strength,
        int perSecond = 10,
        bool fadeOut = true
    ) => Own(camera, camera.Node.ShakePosition(duration, strength, perSecond, fadeOut));

    public static TweenerCore<Vector3> ShakeRotation(
        this Camera camera,
        float duration,
        Vector3 strength,
        int perSecond = 10,
        bool fadeOut = true
    ) => Own(camera, camera.Node.ShakeRotation(duration, strength, perSecond, fadeOut));

    /// <summary>
    /// Writes the colour outright, so it overwrites what other code does to the light's colour
    /// while it runs.
    /// </summary>
    public static TweenerCore<Color> TweenColor(this Light light, Color end, float duration) =>
        On(light, () => light.Color, v => light.Color = v, end, duration);

    /// <summary>Moves the colour by a difference, so that several such tweens add up.</summary>
    public static TweenerCore<Color> TweenBlendableColor(this Light light, Color end, float duration) =>
        Blend(light, Color.Clear, end + light.Color * -1f, duration, (next, last) => light.Color += next + last * -1f);

    /// <summary>
    /// With SetSpeedBased the duration counts as intensity units per second: going from 1 to 4 at a
    /// duration of 2 takes 3 / 2 = 1.5 seconds.
    /// </summary>
    public static TweenerCore<float> TweenIntensity(this Light light, float end, float duration) =>
        On(light, () => light.Intensity, v => light.Intensity = v, end, duration);

    public static TweenerCore<float> TweenShadowStrength(this Light light, float end, float duration) =>
        On(light, () => light.ShadowStrength, v => light.ShadowStrength = v, end, duration);
}
