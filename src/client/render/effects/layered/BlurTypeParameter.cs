/*
 * Stores a BlurType as a volume setting, which Blurs.Render reads.
 */
using Stage.Graphics;

namespace OrxPostProcess;

public sealed class BlurTypeParameter(BlurType value) : VolumeParameter<BlurType>(value);
