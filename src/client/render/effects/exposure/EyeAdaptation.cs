namespace OrxPostProcess;

public enum EyeAdaptation
{
    /// <summary>The exposure follows the scene's brightness over time.</summary>
    Progressive = 0,

    /// <summary>The exposure fits each frame at once.</summary>
    Fixed = 1,
}
