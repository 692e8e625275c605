namespace Stage.Animation;

/// <summary>A movement of the whole character, in its own space at the start of the movement.</summary>
internal readonly record struct RootMotion(Vector3 Move, Quaternion Turn)
{
    /// <summary>
    /// Whole loops within one update are dropped beyond this number, so that any speed takes bounded time.
    /// </summary>
    private const int MaxLoops = 16;

    public static readonly RootMotion None = new(Vector3.Zero, Quaternion.Identity);

    public static RootMotion Over(AnimationClip clip, ClipTime time)
    {
        if (!clip.HasRootMotion || time.From == time.To)
            return None;
        RootMotion motion = At(clip, time.Wrapped(time.From)).Inverse;
        if (time.Wrap == AnimationWrap.Loop && time.Length > 0f)
        {
            double loops = Math.Floor(time.To / time.Length) - Math.Floor(time.From / time.Length);
            for (int i = 0; i < MaxLoops && i < Math.Abs(loops); i++)
            {
                RootMotion loop = At(clip, time.Length).Then(At(clip, 0f).Inverse);
                motion = motion.Then(loops > 0 ? loop : loop.Inverse);
            }
        }
        return motion.Then(At(clip, time.Now));
    }

    private RootMotion Inverse => new(Turn.Inverse * -Move, Turn.Inverse);

    private RootMotion Then(RootMotion next) => new(Move + Turn * next.Move, Turn * next.Turn);

    private static RootMotion At(AnimationClip clip, float time) =>
        new(
            clip.RootPosition?.Sample(time).ToVector() ?? Vector3.Zero,
            clip.RootRotation?.Sample(time).ToRotation() ?? Quaternion.Identity
        );
}
