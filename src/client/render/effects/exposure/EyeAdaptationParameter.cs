/*
 * Wraps the adaptation mode as a volume setting, so AutoExposure can hold it beside its numeric
 * parameters.
 */
using Stage.Graphics;

namespace OrxPostProcess;

public sealed class EyeAdaptationParameter(EyeAdaptation value) : VolumeParameter<EyeAdaptation>(value);
