using Stage.Graphics;

namespace OrxPostProcess;

public sealed partial class AutoExposureRenderer
{
    /// <summary>
    /// The measurement of one camera. Its two atlases take turns, so that the last result stays readable.
    /// </summary>
    private sealed class Renderer
    {
        /// <summary>The base 2 logarithm of an 18 % grey.</summary>
        private const float MidGrey18EV = -2.474f;

        // Seconds without a measurement after which the renderer is dropped, and after which its result is stale.
        private const float RenderRemoveTime = 15f;
        private const float RefreshBufferTime = 5f;

        private const int FirstReductionPass = 0;
        private const int ReductionPass = 1;
        private const int ExposurePass = 2;
        private const int CopyPass = 3;

        private static readonly int Source = Shader.PropertyToId("_Tex0");
        private static readonly int LastResult = Shader.PropertyToId("_Tex1");

        private ExposurePyramid? pyramid;
        private RenderTexture m_CurrentAutoExposure = null!;
        private RenderTexture m_LastAutoExposure = null!;
        private bool m_FirstFrame = true;
        private float m_lastRenderTime;

        /// <summary>The atlas with the last result, or null if there is none or it is stale.</summary>
        public RenderTexture? FreshResult =>
            !m_FirstFrame && m_CurrentAutoExposure != null && m_CurrentAutoExposure.IsCreated
                ? m_CurrentAutoExposure
                : null;

        public void RefreshBuffer() => m_FirstFrame = true;

        /// <summary>
        /// Marks a stale result. Returns true if the renderer has been idle for long enough to be dropped.
        /// </summary>
        public bool UpdateTimeAndCheckRemoveRender()
        {
            float idle = Time.Now - m_lastRenderTime;
            m_FirstFrame |= idle > RefreshBufferTime;
            return idle > RenderRemoveTime;
        }

        /// <summary>Returns the atlas that holds the new result.</summary>
        public RenderTexture Render(in RenderParams param, AutoExposure settings, SceneMaterial material)
        {
            ExposurePyramid levels = CheckAndUpdateRTAndMesh(param.descriptor.Width, param.descriptor.Height);
            bool isProgressive = settings.eyeAdaptation == EyeAdaptation.Progressive && !m_FirstFrame;
            SetValues(material, settings, levels, isProgressive);
            m_FirstFrame = false;
            m_lastRenderTime = Time.Now;

            // Without adaptation the last result is not needed, and its atlas may be the one that is drawn into.
            material.SetTexture(LastResult, isProgressive ? m_CurrentAutoExposure : null);
            CommandBuffer cmd = param.cmd;
            void Draw(int subMesh, int pass) => cmd.DrawMesh(levels.Mesh, Matrix4x4.Identity, material, subMesh, pass);

            SwapAtlases(cmd);
            cmd.ClearRenderTarget(false, true, Color.Clear);
            cmd.SetGlobalTexture(Source, param.src);
            Draw(ExposurePyramid.FirstLevel, FirstReductionPass);
            if (isProgressive)
            {
                // Each level is reduced from the last frame's level below it, so a change climbs one level a frame.
                cmd.SetGlobalTexture(Source, m_LastAutoExposure);
                Draw(ExposurePyramid.AllUpperLevels, ReductionPass);
            }
            else
            {
                SwapAtlases(cmd);
                Draw(ExposurePyramid.WholeAtlas, CopyPass);
                for (int level = 1; level <= levels.UpperLevelCount; level++)
                {
                    Draw(ExposurePyramid.WholeAtlas + level, ReductionPass);
                    SwapAtlases(cmd);
                    Draw(ExposurePyramid.WholeAtlas, CopyPass);
                }
            }
            Draw(ExposurePyramid.ResultTexel, ExposurePass);
            return m_CurrentAutoExposure;
        }

        public void Release()
        {
            if (pyramid is null)
                return;
            StageObject.DestroyNow(pyramid.Mesh);
            StageObject.DestroyNow(m_CurrentAutoExposure);
            StageObject.DestroyNow(m_LastAutoExposure);
            pyramid = null;
            m_FirstFrame = true;
        }

        /// <summary>Draws into the other atlas from now on, and reads the one that was written last.</summary>
        private void SwapAtlases(CommandBuffer cmd)
        {
            (m_CurrentAutoExposure, m_LastAutoExposure) = (m_LastAutoExposure, m_CurrentAutoExposure);
            cmd.SetRenderTarget(m_CurrentAutoExposure);
            cmd.SetGlobalTexture(Source, m_LastAutoExposure);
        }

        private ExposurePyramid CheckAndUpdateRTAndMesh(int width, int height)
        {
            if (
                pyramid is not null
                && pyramid.FrameSize == (width, height)
                && IsUsable(m_CurrentAutoExposure)
                && IsUsable(m_LastAutoExposure)
            )
                return pyramid;
            Release();
            if (width < 64 || height < 64)
                DebugLog.Warn($"Unexpected width and height: {width}, {height}");
            pyramid = new(width, height);
            m_CurrentAutoExposure = CreateRT(pyramid, "Auto Exposure 1");
            m_LastAutoExposure = CreateRT(pyramid, "Auto Exposure 2");
            return pyramid;
        }

        private static bool IsUsable(RenderTexture atlas) => atlas != null && atlas.IsCreated;

        private static RenderTexture CreateRT(ExposurePyramid levels, string name) =>
            new(levels.Width, levels.Height, 0, TargetFormat, linear: true) { Name = name };

        private void SetValues(
            SceneMaterial material,
            AutoExposure settings,
            ExposurePyramid levels,
            bool isProgressive
        )
        {
            float share = Maths.Clamp01(settings.luminancePercent / 100f);
            float midGrey = Maths.Clamp(settings.midGreyLuminance, AutoExposure.EVRangeMin, AutoExposure.EVRangeMax);
            float neutral = (midGrey + MidGrey18EV) * share;
            float inputMin = m_FirstFrame ? AutoExposure.EVRangeMin : settings.inputMinLuminance;
            float inputMax = m_FirstFrame ? AutoExposure.EVRangeMax : MathF.Max(inputMin, settings.inputMaxLuminance);
            float max = MathF.Max(settings.minLuminance, settings.maxLuminance);
            float up = isProgressive ? Maths.Clamp01(Time.Delta * settings.speedUp) : 1f;
            float down = isProgressive ? Maths.Clamp01(Time.Delta * settings.speedDown) : 1f;
            material.SetVector("_CoordParams1", levels.CoordParams1);
            material.SetVector("_CoordParams2", levels.CoordParams2);
            material.SetVector("_Param1", new(inputMin, inputMax, neutral + settings.minLuminance, neutral + max));
            material.SetVector("_Param2", new(up, down, neutral + settings.keyValue + settings.keyValueAdd, share));
        }
    }
}
