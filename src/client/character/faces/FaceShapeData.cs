namespace FaceShaping;

/// <summary>The decal of one region of a face. Places and sizes are pixels of the face's texture.</summary>
public class FaceShapeData
{
    public bool IsValid;
    public Texture? CurUsedTex;
    public int Id;

    /// <summary>Only stored, for the scripts.</summary>
    public int PosX;
    public int PosY;
    public int UVX;
    public int UVY;
    public int SizeX;
    public int SizeY;

    /// <summary>Selects the channels of the texture that give the decal's coverage. Zero switches it off.</summary>
    public Vector4 Chanel;
    public Color Color;
    public float Smoothness;

    /// <summary>Where the tattoo's centre may be moved.</summary>
    public Rect UVOffsetLimit;
    public bool UVRotateEnable;
    public float UVScaleMin;
    public Vector2 UVOffsetPercent;
    public float UVRotatePercent;
    public float UVScalePercent;

    public void SetValue(
        bool isValid,
        Texture? curUsedTex,
        int id,
        int posX,
        int posY,
        int uvX,
        int uvY,
        int sizeX,
        int sizeY,
        Vector4 chanel,
        Color color,
        float smoothness
    )
    {
        (IsValid, CurUsedTex, Id) = (isValid, curUsedTex, id);
        (PosX, PosY, UVX, UVY, SizeX, SizeY) = (posX, posY, uvX, uvY, sizeX, sizeY);
        (Chanel, Color, Smoothness) = (chanel, color, smoothness);
    }

    public void SetValid(bool isValid) => IsValid = isValid;

    public void SetTatooData(
        Rect uvOffsetLimit,
        bool rotateEnable,
        float scaleMin,
        Vector2 uvOffsetPercent,
        float uvRotatePercent,
        float uvScalePercent
    )
    {
        (UVOffsetLimit, UVRotateEnable, UVScaleMin) = (uvOffsetLimit, rotateEnable, scaleMin);
        (UVOffsetPercent, UVRotatePercent, UVScalePercent) = (uvOffsetPercent, uvRotatePercent, uvScalePercent);
    }

    /// <summary>Returns the scale and offset that map a cell of a texture onto the whole UV square.</summary>
    public static Vector4 CalculateTextureST(int baseW, int baseH, int newX, int newY, int newW, int newH)
    {
        float width = Math.Max(1, newW);
        float height = Math.Max(1, newH);
        return new(baseW / width, baseH / height, -newX / width, -newY / height);
    }

    public Vector4 CalculateTextureST(int width, int height) =>
        CalculateTextureST(width, height, UVX, UVY, SizeX, SizeY);

    /// <summary>Returns the tattoo's centre in x and y, its rotation in radians in z, and its scale in w.</summary>
    public static Vector4 CalculateUVTranlateRotateScale(
        Vector2 offsetPercent,
        float rotatePercent,
        float scalePercent,
        Rect offsetLimit,
        bool rotateEnable,
        float scaleMin
    )
    {
        float smallest = Maths.Clamp(scaleMin, 0.1f, 1f);
        return new(
            offsetLimit.XMin + offsetLimit.Width * Maths.Clamp01(offsetPercent.X),
            offsetLimit.YMax - offsetLimit.Height * Maths.Clamp01(offsetPercent.Y),
            rotateEnable ? Maths.Clamp01(rotatePercent) * MathF.Tau : 0f,
            smallest + (1f - smallest) * Maths.Clamp01(scalePercent)
        );
    }

    public Vector4 CalculateUVTranlateRotateScale() =>
        CalculateUVTranlateRotateScale(
            UVOffsetPercent,
            UVRotatePercent,
            UVScalePercent,
            UVOffsetLimit,
            UVRotateEnable,
            UVScaleMin
        );

    /// <summary>
    /// Computes the 2 x 2 matrix and the translation that turn the face's texture coordinates into the tattoo's.
    /// Returns the ratio of the two sizes in x and y.
    /// </summary>
    public static Vector4 CalculateTextureUVTransform(
        Vector2Int dstTexSize,
        Vector2Int srcTexSize,
        Vector4 trs,
        out Vector4 transformRS,
        out Vector4 transformT
    )
    {
        float width = Math.Max(1, dstTexSize.X);
        float height = Math.Max(1, dstTexSize.Y);
        float ratioX = width / Math.Max(1, srcTexSize.X);
        float ratioY = height / Math.Max(1, srcTexSize.Y);
        float sin = MathF.Sin(trs.Z) / trs.W;
        float cos = MathF.Cos(trs.Z) / trs.W;
        Vector4 rs = transformRS = new(ratioX * cos, -ratioX * sin, ratioY * sin, ratioY * cos);

        float u = -trs.X / width;
        float v = trs.Y / height - 1f;
        transformT = new(rs.X * u + rs.Y * v + 0.5f, rs.Z * u + rs.W * v + 0.5f, 0f, 0f);
        return new(ratioX, ratioY, 0f, 0f);
    }

    public Vector4 CalculateTextureUVTransform(
        int width,
        int height,
        out Vector4 transformRS,
        out Vector4 transformT
    ) =>
        CalculateTextureUVTransform(
            new(width, height),
            new(SizeX, SizeY),
            CalculateUVTranlateRotateScale(),
            out transformRS,
            out transformT
        );
}
