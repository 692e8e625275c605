namespace Stage.UI;

/// <summary>Draws the graphic four times below itself, moved towards each corner.</summary>
public class Outline : Shadow
{
    public override void ModifyMesh(UiMesh mesh)
    {
        Vector2 d = EffectDistance;
        DrawBelow(mesh, [new(d.X, d.Y), new(d.X, -d.Y), new(-d.X, d.Y), new(-d.X, -d.Y)]);
    }
}
