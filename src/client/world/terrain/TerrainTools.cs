using System.Buffers.Binary;
using Stage.Scenes;

/// <summary>An authoring aid that bakes which layer of the scene's terrain shows where into a TGA file.</summary>
public class TerrainTools : ScriptComponent
{
    private const int TgaHeaderSize = 18;

    public TerrainCollider? Tc;

    /// <summary>The side of the baked map in texels.</summary>
    public int Size = 1024;
    public string SaveControlPath = "Assets/SubAssets/Raw/Scene/Final/Terrain/";
    public SceneMaterial? Mats;
    public Terrain? Te;

    public void Find()
    {
        if (Owner.TryGetComponent(out FoliageKit? kit))
            kit.ApplyMaterialProperties();
        Tc = FindOne<TerrainCollider>();
        Te = FindOne<Terrain>();
        Mats = Te != null ? Te.MaterialTemplate : null;
    }

    /// <summary>Bakes the control map and writes it to "Terrain_SCENE.tga".</summary>
    public void Handle()
    {
        Find();
        if (Te == null || Te.Data == null || Mats == null)
            throw new InvalidOperationException("The scene has no terrain with a material template.");
        Texture2D first = GetControlMap("_Control");
        Texture2D second = GetControlMap("_Control2");
        Vector3[] slopes = ReadSlopes();
        Texture2D baked = new(Size, Size, TextureFormat.Rgba8, mipmaps: false, linear: true);
        for (int j = 0; j < Size; j++)
        for (int i = 0; i < Size; i++)
        {
            Vector3 normal = Te.Data.GetInterpolatedNormal((float)i / Size, (float)j / Size);
            baked.SetPixel(i, j, Blend(slopes, normal, first.GetPixel(i, j), second.GetPixel(i, j)));
        }
        baked.Apply();
        WholeFile.Write($"{SaveControlPath}Terrain_{SceneManager.ActiveScene.Name}.tga", EncodeToTGA(baked));
        Destroy(baked);
    }

    public float GetPoint(float v, int size) => (int)Tc!.Bounds.Size.X / size * v;

    /// <summary>
    /// Returns the shares of the four layers. The red of the first control map is given out by slope.
    /// </summary>
    public Vector4 GetValue(Vector3 normalWorld, float height, Color control1, Color control2) =>
        Blend(ReadSlopes(), normalWorld, control1, control2);

    /// <summary>Is 1 between the two limits, and fades to 0 over the last <paramref name="sm"/> before each.</summary>
    public static float Weight(float min, float max, float sm, float x) =>
        smoothstep(min, min + sm, x) * smoothstep(0f, sm, max - x);

    public static float smoothstep(float a, float b, float x)
    {
        if (x < a)
            return 0f;
        if (x >= b)
            return 1f;
        float t = (x - a) / (b - a);
        return t * t * (3f - 2f * t);
    }

    /// <summary>Encodes uncompressed true colour with 32 bits a pixel, bottom row first.</summary>
    public static byte[] EncodeToTGA(Texture2D texture)
    {
        byte[] file = new byte[TgaHeaderSize + texture.Width * texture.Height * 4];
        file[2] = 2;
        BinaryPrimitives.WriteUInt16LittleEndian(file.AsSpan(12), (ushort)texture.Width);
        BinaryPrimitives.WriteUInt16LittleEndian(file.AsSpan(14), (ushort)texture.Height);
        file[16] = 32;
        int at = TgaHeaderSize;
        foreach (Color32 pixel in texture.GetPixels32())
        {
            (file[at], file[at + 1], file[at + 2], file[at + 3]) = (pixel.B, pixel.G, pixel.R, pixel.A);
            at += 4;
        }
        return file;
    }

    private Texture2D GetControlMap(string property)
    {
        Texture2D? map = Mats!.GetTexture(property) as Texture2D;
        return map != null ? map : throw new InvalidOperationException($"The terrain's material has no {property}.");
    }

    /// <summary>Returns each layer's minimum angle, maximum angle and fade width.</summary>
    private Vector3[] ReadSlopes() =>
        [
            .. Enumerable
                .Range(1, 4)
                .Select(k => new Vector3(
                    Mats!.GetFloat($"_L{k}AngleMin"),
                    Mats.GetFloat($"_L{k}AngleMax"),
                    Mats.GetFloat($"_L{k}AngleSmooth")
                )),
        ];

    private static Vector4 Blend(Vector3[] slopes, Vector3 normal, Color first, Color second)
    {
        float angle = MathF.Acos(Maths.Clamp(normal.Y, -1f, 1f)) * Maths.RadToDeg;
        Vector4 shares = new(BySlope(0) + first.G, BySlope(1) + first.B, BySlope(2) + first.A, BySlope(3) + second.R);
        float sum = shares.X + shares.Y + shares.Z + shares.W;
        return sum > 0f ? shares * (1f / sum) : shares;

        float BySlope(int layer) => first.R * Weight(slopes[layer].X, slopes[layer].Y, slopes[layer].Z, angle);
    }
}
