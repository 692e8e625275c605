namespace OrxPostProcess;

/// <summary>How a flare's atlas is cut into images. Images are counted from the top left.</summary>
public enum TextureLayout
{
    _1Large4Small = 0,
    _1Large2Medium8Small = 1,
    _1Texture = 2,
    _2x2Grid = 3,
    _3x3Grid = 4,
    _4x4Grid = 5,
}
