using Stage.Graphics;

namespace OrxPostProcess;

/// <summary>Blows clouds of dust over the frame.</summary>
public sealed class SandStorm() : ScreenEffect(Kind.Overlay, "Sand Storm", "Hidden/Effects/SandStorm")
{
    public readonly ClampedFloatParameter Intensity = new(0f, 0f, 1f);

    /// <summary>A different noise in each of its four channels.</summary>
    public readonly TextureParameter NoiseTex = new(null);

    /// <summary>Black stands for the colour of sand.</summary>
    public readonly ColorParameter ColorValue = new(new(0.486f, 0.455f, 0.283f));
    public readonly Vector4Parameter NoiseWeight = new(new(0.501f, 0.043f, 0.091f, 0.145f));
    public readonly Vector2Parameter Speed = new(new(1.5f, 1f));
    public float StormFactor = 0.3f;

    public override bool IsActive() => Intensity > 0f;

    private protected override void Draw(in RenderParams param, CameraView view, SceneMaterial material)
    {
        material.SetVector("_Noise", NoiseWeight);
        material.SetVector("_Speed", new(Speed.Value.X, Speed.Value.Y, 0, 0));
        material.SetColor("_Color", ColorValue.Value.WithAlpha(Intensity * StormFactor));
        param.cmd.Blit(NoiseTex.Value, default, material);
    }
}
