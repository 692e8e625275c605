using Stage.Animation;

public partial class PlayableLayerBehaviour
{
    /// <summary>
    /// One input of the layer mixer: the clips that play on a part of the body, and the fade between them.
    /// </summary>
    [Serializable]
    public sealed class PlayableClipLayer
    {
        /// <summary>Null is the whole body.</summary>
        public BodyMask? m_avatarMask;

        /// <summary>How many clips stay loaded.</summary>
        public int clipSize = 10;

        private PlayableLayerBehaviour m_layerBehaviour = null!;
        private float crossTime;
        private float m_weight;
        private int m_portLast = -1;
        private int m_portTarget = -1;

        internal ClipPorts Ports { get; private set; } = null!;

        internal void Init(PlayableLayerBehaviour owner, int port)
        {
            m_layerBehaviour = owner;
            LayerMixerNode layers = owner.m_mainMixerPlayable!;
            Ports = new(layers.Graph, clipSize, owner.OnClipDestroy);
            layers.Connect(port, Ports.Mixer);
            layers.SetMask(port, m_avatarMask);
        }

        /// <param name="fadeTime">The seconds of the fade from the layer's last clip; 0 replaces it at once.</param>
        internal void PlayClip(string clipName, bool resetExitTime, float fadeTime)
        {
            if (!GetTargetPort(clipName))
                return;
            ClipNode playable = Ports[m_portTarget]!;
            if (playable.Clip == null)
            {
                DebugLog.Error("clipPlayable.IsValid = false");
                return;
            }
            if (m_layerBehaviour.m_exitTime == 0f || (resetExitTime && !playable.Clip.IsLooping))
                m_layerBehaviour.SetExitTime(playable.Clip.Length);
            playable.Time = 0;
            playable.Play();
            if (m_portLast == m_portTarget)
                return;
            crossTime = fadeTime;
            SetProgress(fadeTime > 0f ? 0f : 1f);
        }

        internal void ProcessCrossFade()
        {
            if (m_portLast != m_portTarget)
                SetProgress(Fade(m_weight, 1f, crossTime));
        }

        /// <summary>The position in the clip that is shown or fading out, from 0 to 1.</summary>
        internal float GetTime() =>
            Ports[m_portLast] is { } playable && playable.Clip != null && playable.Clip.Length > 0f
                ? Maths.Clamp01((float)(playable.Time % playable.Clip.Length / playable.Clip.Length))
                : 0f;

        internal void SetTime(float timeRange)
        {
            if (Ports[m_portLast] is { } playable && playable.Clip != null)
                playable.Time = playable.Clip.Length * timeRange;
        }

        /// <summary>
        /// Completes a running fade and makes the clip's port the target. False if it cannot be loaded.
        /// </summary>
        private bool GetTargetPort(string clipName)
        {
            if (!Ports.TryGetPort(clipName, out int port))
            {
                AnimationClip? clip = ClipPorts.Load(clipName);
                if (clip == null)
                    return false;
                port = Ports.Connect(clipName, clip, m_portLast);
            }
            SetProgress(1f);
            m_portTarget = port;
            return true;
        }

        private void SetProgress(float weight)
        {
            m_weight = weight > FadeEnd ? 1f : weight;
            Ports.SetWeight(m_portTarget, m_portLast, m_weight);
            if (m_weight == 1f)
                m_portLast = m_portTarget;
        }
    }
}
