namespace Stage.Graphics;

/// <summary>Tells shaders of the lights and of the light that comes from everywhere.</summary>
internal sealed class SceneLights(GraphicsWorld world)
{
    private const int Most = 8;
    private static readonly int SunColor = Shader.PropertyToId("_MainLightColor"), SunDirection = Shader.PropertyToId("_MainLightDirection"),
        Above = Shader.PropertyToId("_AmbientSky"), Around = Shader.PropertyToId("_AmbientEquator"), Below = Shader.PropertyToId("_AmbientGround"),
        Reflection = Shader.PropertyToId("_ReflectionIntensity"), Count = Shader.PropertyToId("_LightCount"), Colors = Shader.PropertyToId("_LightColors"),
        Matrices = Shader.PropertyToId("_LightMatrices"), Cones = Shader.PropertyToId("_LightCones"), Masks = Shader.PropertyToId("_LightMasks");

    private readonly Vector4[] colors = new Vector4[Most], cones = new Vector4[Most], masks = new Vector4[Most];
    private readonly Matrix4x4[] matrices = new Matrix4x4[Most];

    /// <summary>The light that casts shadows.</summary>
    public Light? Sun
    {
        get
        {
            Light? chosen = world.Lighting.Sun;
            if (chosen != null && chosen.IsActiveAndEnabled) return chosen;
            return world.Lights.Where(l => l.Type == LightType.Directional).MaxBy(l => l.Intensity * l.Color.Grayscale);
        }
    }

    public void Apply(CameraView view, Light? sun)
    {
        ShaderValues globals = world.Globals.Values;
        Vector3 towards = sun == null ? Vector3.Up : -sun.Node.Forward;
        globals.Set(SunDirection, new Vector4(towards.X, towards.Y, towards.Z, 0));
        globals.Set(SunColor, sun == null ? Vector4.Zero : Strength(sun));

        LightingState lighting = world.Lighting;
        Color scaled(Color c) => c.Linear * lighting.AmbientIntensity;
        bool isFlat = lighting.Ambient == AmbientMode.Flat;
        globals.Set(Above, scaled(lighting.Above));
        globals.Set(Around, scaled(isFlat ? lighting.Above : lighting.Around));
        globals.Set(Below, scaled(isFlat ? lighting.Above : lighting.Below));
        globals.Set(Reflection, lighting.ReflectionIntensity);

        int count = 0;
        foreach (Light light in world.Lights.Where(l => IsNear(l, view)).OrderBy(l => (l.Node.Position - view.Position).SqrLength / (l.Range * l.Range)).Take(Most))
        {
            colors[count] = Strength(light);
            // From an eighth of a point's way from the camera to an eighth of its way to the light: small numbers keep their digits.
            matrices[count] = Matrix4x4.Translate((view.Position - light.Node.Position) * 0.125f) * Stretch(light);
            Vector3 back = -light.Node.Forward;
            float outer = MathF.Cos(light.SpotAngle * 0.5f * Maths.DegToRad), inner = MathF.Cos(light.SpotAngle * 0.4f * Maths.DegToRad), k = 1f / MathF.Max(inner - outer, 0.001f);
            cones[count] = light.Type == LightType.Spot ? new(back.X * k, back.Y * k, back.Z * k, -outer * k) : new(0, 0, 0, 1);
            masks[count] = new(1 | (light.Type == LightType.Spot ? 2 : 0) | (light.StretchesWithScale ? 4 : 0), 8f / light.Range, 0, 0);
            count++;
        }
        globals.Set(Count, count);
        globals.Set(Colors, colors);
        globals.Set(Matrices, matrices);
        globals.Set(Cones, cones);
        globals.Set(Masks, masks);
    }

    private static bool IsNear(Light light, CameraView view) => light.Type is LightType.Point or LightType.Spot && light.Range > 0f
        && (view.Camera.CullingMask & light.CullingMask) != 0 && view.Volume.Touches(new(light.Node.Position, Vector3.One * (2f * light.Range)));

    private static Vector4 Strength(Light light) { Color c = light.Color.Linear * light.Intensity; return new(c.R, c.G, c.B, 1); }

    /// <summary>A light whose object says so fills an ellipsoid along its own axes.</summary>
    private static Matrix4x4 Stretch(Light light)
    {
        if (!light.StretchesWithScale) return Matrix4x4.Scale(-Vector3.One);
        Vector3 s = light.Node.LocalScale;
        Vector3 by = new(-1f / Maths.Clamp(s.X, 0.1f, 100f), -1f / Maths.Clamp(s.Y, 0.1f, 100f), -1f / Maths.Clamp(s.Z, 0.1f, 100f));
        Quaternion turn = light.Node.Rotation;
        return Matrix4x4.Rotate(turn.Inverse) * Matrix4x4.Scale(by) * Matrix4x4.Rotate(turn);
    }
}
