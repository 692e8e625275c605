/// <summary>
/// Colour grading as the older post-processing stack stored it. Nothing draws it; <see cref="SynchronousData"/>
/// converts it.
/// </summary>
public class LegacyVolume : ScriptComponent
{
    /// <summary>Each setting is null where the old profile did not override it.</summary>
    [Serializable]
    public class Grading
    {
        public AnimationCurve? Red;
        public AnimationCurve? Green;
        public AnimationCurve? Blue;
        public Wheel? Lift;
        public Wheel? Gamma;
        public Wheel? Gain;
    }

    /// <summary>A linear colour, with the strength in w.</summary>
    [Serializable]
    public class Wheel
    {
        public Vector4 Value = new(1, 1, 1, 0);
    }

    public Grading? ColorGrading;
}
