namespace Stage;

/// <summary>The authoring tool that describes the layers of its object's terrain to the terrain's material.</summary>
[Requires(typeof(Terrain))]
public sealed class FoliageKit : Component
{
    /// <summary>The side of the control maps in texels.</summary>
    public int ControlSize { get; set; } = 1024;

    /// <summary>
    /// Sets the control maps and slope ranges on the material template, creating it if needed. "_Control" holds the
    /// share that is given out by slope, then the painted shares of layers 1 to 3; the red of "_Control2" is layer 4.
    /// Layer k covers the slopes from "_LkAngleMin" to "_LkAngleMax", fading in and out over "_LkAngleSmooth" degrees.
    /// </summary>
    public void ApplyMaterialProperties()
    {
        Terrain? terrain = GetComponent<Terrain>();
        if (terrain == null || terrain.Data == null)
            return;
        if (terrain.MaterialTemplate == null)
            terrain.MaterialTemplate = Terrain.CreateMaterial();
        SceneMaterial material = terrain.MaterialTemplate;
        for (int layer = 0; layer < TerrainData.MaxLayers; layer++)
        {
            var (min, max) = terrain.Data.GetSlopeRange(layer);
            material.SetFloat($"_L{layer + 1}AngleMin", min);
            material.SetFloat($"_L{layer + 1}AngleMax", max);
            material.SetFloat($"_L{layer + 1}AngleSmooth", TerrainData.SlopeBlend);
        }

        Texture2D first = new(ControlSize, ControlSize, TextureFormat.Rgba8, false, true);
        Texture2D second = new(ControlSize, ControlSize, TextureFormat.Rgba8, false, true);
        for (int z = 0; z < ControlSize; z++)
        for (int x = 0; x < ControlSize; x++)
        {
            Vector4 paint = terrain.Data.GetInterpolatedPaint((float)x / ControlSize, (float)z / ControlSize);
            first.SetPixel(x, z, new(TerrainData.Unpainted(paint), paint.X, paint.Y, paint.Z));
            second.SetPixel(x, z, new(paint.W, 0f, 0f, 0f));
        }
        first.Apply(false);
        second.Apply(false);
        material.SetTexture("_Control", first);
        material.SetTexture("_Control2", second);
    }
}
