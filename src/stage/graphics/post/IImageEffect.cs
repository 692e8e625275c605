namespace Stage;

/// <summary>
/// Marks a behaviour that contributes screen effects to a camera's picture while it is enabled, so that a profiling
/// tool can switch all of them off together.
/// </summary>
public interface IImageEffect;
