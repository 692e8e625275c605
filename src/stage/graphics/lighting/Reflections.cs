/*
 * Once per Update, turns the scene's reflection picture into a cube texture and hands it to
 * shaders through a global value and a keyword. A render texture that is already a cube passes
 * straight through; another picture is treated as a panorama and drawn onto six sides, and the
 * result is kept until the picture changes.
 */
namespace Stage.Graphics;

/// <summary>Gives shaders the picture that smooth surfaces mirror, if the scene has one.</summary>
internal sealed class Reflections(GraphicsWorld world)
{
    private const string Keyword = "REFLECTION_PICTURE";
    private const int MaxSize = 512;
    private static readonly int Picture = Shader.PropertyToId("_ReflectionPicture");
    private static readonly int Front = Shader.PropertyToId("_Front");
    private static readonly int Up = Shader.PropertyToId("_Up");

    /// <summary>The panorama that the cube was made of.</summary>
    private Texture? panorama;
    private int version;
    /// <summary>
    /// Owned here, so it may be destroyed here. A cube that the scene supplies is not stored in
    /// this field.
    /// </summary>
    private RenderTexture? cube;

    /// <summary>Changes the render target.</summary>
    public void Update()
    {
        Texture? picture = world.Lighting.ReflectionPicture;
        RenderTexture? around =
            picture == null ? null
            : picture is RenderTexture { IsCube: true } own ? own
            : CubeOf(picture);
        // Comes after CubeOf, which sets the field: a converted panorama matches and stays, while
        // no picture or a supplied cube releases the old conversion.
        if (around == null || around != cube)
            Forget();
        world.Globals.Switch(Keyword, around != null);
        world.Globals.Values.Set(Picture, around);
    }

    /// <summary>Without this, the panorama could never be unloaded.</summary>
    private void Forget()
    {
        panorama = null;
        if (cube != null)
            StageObject.DestroyNow(cube);
    }

    private RenderTexture CubeOf(Texture picture)
    {
        // What is drawn to a render texture does not change its version.
        if (cube != null && picture == panorama && picture.Version == version && picture is not RenderTexture)
            return cube;
        (panorama, version) = (picture, picture.Version);
        // A panorama's height spans 180 degrees and a side 90, hence half: 600 high gives 300,
        // 2048 gives 512 and 20 gives 16.
        int size = Math.Clamp(picture.Height / 2, 16, MaxSize);
        if (cube != null && cube.Width != size)
            StageObject.DestroyNow(cube);
        // Also true after the destruction above, as a destroyed object equals null.
        if (cube == null)
            cube = new(size, size, 0, mipmaps: true)
            {
                Name = "Reflections",
                IsCube = true,
                FilterMode = FilterMode.Trilinear,
            };
        SceneMaterial material = world.BuiltIn.Panorama;
        RenderTexture side = world.Targets.Take(size, size, 0, cube.Format, 1, cube.IsLinear);
        foreach (var (i, (front, up)) in Camera.Sides.Index())
        {
            material.SetVector(Front, new(front.X, front.Y, front.Z, 0));
            material.SetVector(Up, new(up.X, up.Y, up.Z, 0));
            world.Commands.Blit(picture, side, material);
            world.Device.CopyToSide(side, cube, i);
        }
        world.Targets.Return(side);
        return cube;
    }
}
