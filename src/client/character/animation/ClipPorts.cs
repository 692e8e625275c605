using Stage.Animation;
using VQ.AB;
using VQ.Manager;

/// <summary>
/// A mixer whose ports cache loose clips by asset name. A clip stays connected until its port is needed for another.
/// </summary>
/// <param name="onClipDestroy">Called for each clip that leaves its port.</param>
internal sealed class ClipPorts(ClipGraph graph, int size, Action<AnimationClip?> onClipDestroy)
{
    /// <summary>A cross-fade needs two ports.</summary>
    private const int MinSize = 2;

    private readonly Dictionary<string, int> m_clipPortDic = [];

    public MixerNode Mixer { get; } = graph.CreateMixer(Math.Max(size, MinSize));

    /// <summary>Null for a free port, and for -1.</summary>
    public ClipNode? this[int port] => port < 0 ? null : (ClipNode?)Mixer.GetInput(port);

    public IEnumerable<ClipNode> Playables =>
        Enumerable.Range(0, Mixer.InputCount).Select(Mixer.GetInput).OfType<ClipNode>();

    public static AnimationClip? Load(string clipName) => VQ_ResourceManager.LoadAsset<AnimationClip>(clipName);

    public static void Unload(AnimationClip? clip)
    {
        // A character can outlive the archive manager when the program quits, and must not create another then.
        if (VQ_ResourceManager_AB.HasInstance)
            VQ_ResourceManager.GetInstance().UnloadAsset(clip);
    }

    /// <summary>Gives one port the weight and another its complement. Port -1 is left out.</summary>
    public static void ChangeWeight(MixerNode mixer, int portTarget, int portLast, float weight)
    {
        weight = Maths.Clamp01(weight);
        if (portLast >= 0)
            mixer.SetInputWeight(portLast, 1f - weight);
        if (portTarget >= 0)
            mixer.SetInputWeight(portTarget, weight);
    }

    public void SetWeight(int portTarget, int portLast, float weight) =>
        ChangeWeight(Mixer, portTarget, portLast, weight);

    public bool TryGetPort(string clipName, out int port) => m_clipPortDic.TryGetValue(clipName, out port);

    /// <summary>Connects a clip and returns its port. If all are taken, it evicts the first that is not kept.</summary>
    public int Connect(string clipName, AnimationClip clip, int keptPort)
    {
        int port = m_clipPortDic.Count;
        if (port >= Mixer.InputCount)
        {
            port = keptPort == 0 ? 1 : 0;
            m_clipPortDic.Remove(m_clipPortDic.First(entry => entry.Value == port).Key);
            DisconnectPlayable(port);
        }
        Mixer.Connect(port, graph.CreateClip(clip));
        m_clipPortDic[clipName] = port;
        return port;
    }

    public void Release()
    {
        for (int port = 0; port < Mixer.InputCount; port++)
            DisconnectPlayable(port);
        m_clipPortDic.Clear();
    }

    private void DisconnectPlayable(int port)
    {
        if (this[port] is not { } playable)
            return;
        playable.Destroy();
        onClipDestroy(playable.Clip);
    }
}
