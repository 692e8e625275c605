/// <summary>A rectangular warning. It fills from its back edge, or from its centre.</summary>
public class WarningRectDriver : WarningDriver
{
    /// <param name="uLength">Half the width.</param>
    /// <param name="vLength">Half the length, which runs along the forward axis.</param>
    public void SetRect(float uLength, float vLength, float edgeWidth, bool isFillCenter)
    {
        mFillRange = ClampLength(vLength);
        Write(
            ("_ULength", ClampLength(uLength)),
            ("_VLength", mFillRange),
            ("_EdgeWidth", ClampLength(edgeWidth)),
            ("_FillEdgeWidth", ClampLength(edgeWidth)),
            ("_FillCenter", isFillCenter ? 1f : 0f)
        );
    }
}
