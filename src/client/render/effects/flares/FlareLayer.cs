using Stage.Graphics;

namespace OrxPostProcess;

/// <summary>Draws the flares of all <see cref="LensFlare"/> sources, and fades them in and out.</summary>
public sealed class FlareLayer() : ScreenEffect(Kind.Overlay, "Lens Flare", "Hidden/Effects/LensFlare")
{
    /// <summary>A longer frame advances the fades by only this many seconds.</summary>
    private const float LongestStep = 0.1f;

    public readonly ClampedFloatParameter strength = new(0f, 0f, 1f);

    /// <summary>
    /// The depth texture hides lights, and the camera must request one. If false, colliders hide them.
    /// </summary>
    public readonly BoolParameter shelterByDepthTex = new(true);

    private readonly List<FlareData> m_FlareDatas = [];
    private readonly PropertyBlock m_MtrProp = new();

    /// <summary>A flare as one camera sees it: the light may be hidden from another.</summary>
    /// <param name="lastTime">When the flare was last drawn, or -1.</param>
    private readonly record struct FlareData(LensFlare flare, Camera camera, float fade, float lastTime);

    public override bool IsActive() => strength > 0.001f;

    public override bool Render(RenderParams param, CameraView view)
    {
        bool hasDepth = view.Camera.NeedsDepthTexture || (view.Data != null && view.Data.NeedsDepthTexture);
        return (hasDepth || !shelterByDepthTex) && base.Render(param, view);
    }

    private protected override void Draw(in RenderParams param, CameraView view, SceneMaterial material)
    {
        float now = Time.SinceSceneLoad;
        for (int i = 0; i < LensFlare.AllLensFlares.Count; i++)
            CheckAndAddFlareData(LensFlare.AllLensFlares[i], view.Camera);
        for (int i = m_FlareDatas.Count - 1; i >= 0; i--)
        {
            var (flare, camera, fade, lastTime) = m_FlareDatas[i];
            if (camera != null && camera != view.Camera)
                continue;
            // The clock starts again with each scene, so it can be behind a source that outlived its scene.
            float dt = Maths.Clamp(now - MathF.Max(lastTime, 0f), 0f, LongestStep);
            m_MtrProp.Clear();
            Mesh? mesh =
                flare == null || camera == null
                    ? null
                    : flare.PrepareMeshAndProperety(camera, ref fade, dt, strength, !shelterByDepthTex, m_MtrProp);
            if (mesh == null)
            {
                m_FlareDatas.RemoveAt(i);
                continue;
            }
            param.cmd.DrawMesh(mesh, Matrix4x4.Identity, material, 0, shelterByDepthTex ? 0 : 1, m_MtrProp);
            m_FlareDatas[i] = m_FlareDatas[i] with { fade = fade, lastTime = now };
        }
    }

    private void CheckAndAddFlareData(LensFlare flare, Camera camera)
    {
        foreach (FlareData known in m_FlareDatas)
            if (known.flare == flare && known.camera == camera)
                return;
        m_FlareDatas.Insert(0, new(flare, camera, 0f, -1f));
    }
}
