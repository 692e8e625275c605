using Stage.Graphics;

namespace Stage;

public sealed partial class Camera
{
    private const int AllSides = 63;

    /// <summary>The directions of a cube's sides, and what is up on them.</summary>
    internal static readonly (Vector3 Forward, Vector3 Up)[] Sides =
    [
        (Vector3.Right, Vector3.Up),
        (-Vector3.Right, Vector3.Up),
        (Vector3.Up, -Vector3.Forward),
        (-Vector3.Up, Vector3.Forward),
        (Vector3.Forward, Vector3.Up),
        (-Vector3.Forward, Vector3.Up),
    ];

    /// <summary>True while it draws the sides of a cube, which screen effects would leave with visible edges.</summary>
    internal bool IsDrawingCube { get; private set; }

    /// <summary>
    /// Draws all that surrounds the camera into a cube, immediately, even if the camera is disabled. How it is turned
    /// does not matter, and screen effects are left out.
    /// </summary>
    /// <param name="sides">
    /// The sum of the sides to draw: 1 and 2 are right and left, 4 and 8 up and down, 16 and 32 front and back. A game
    /// can draw one in each frame.
    /// </param>
    public void RenderCube(RenderTexture target, int sides = AllSides)
    {
        if (!target.IsCube)
            throw new ArgumentException("The target is no cube: set its IsCube first.");
        StageHost.Current.Graphics.UpdatePictures();
        DrawCube(target, sides);
    }

    internal void DrawCube(RenderTexture target, int sides = AllSides)
    {
        GraphicsWorld world = StageHost.Current.Graphics;
        if (world.IsDrawing(this))
            return;
        var before = (
            ownView,
            ownProjection,
            ownAspect,
            Orthographic,
            FieldOfView,
            Viewport,
            ClearFlags,
            TargetTexture
        );
        RenderTexture picture = RenderTexture.GetTemporary(
            target.Width,
            target.Height,
            target.DepthBits,
            target.Format,
            target.Samples,
            target.IsLinear
        );
        bool updatesMipmaps = target.AutoMipmaps;
        try
        {
            IsDrawingCube = true;
            target.AutoMipmaps = false; // not for each side, when the scene mirrors this very cube
            (ownProjection, ownAspect, Orthographic, FieldOfView) = (null, 1f, false, 90f);
            (Viewport, TargetTexture) = (new(0, 0, 1, 1), picture);
            if (ClearFlags != CameraClear.Skybox)
                ClearFlags = CameraClear.SolidColor;
            for (int side = 0; side < Sides.Length && this != null; side++)
            {
                if ((sides >> side & 1) == 0)
                    continue;
                var (forward, up) = Sides[side];
                ownView = ViewFrom(Quaternion.LookRotation(forward, up));
                world.Render(this);
                world.Device.CopyToSide(picture, target, side);
            }
        }
        finally
        {
            IsDrawingCube = false;
            target.AutoMipmaps = updatesMipmaps;
            (ownView, ownProjection, ownAspect, Orthographic, FieldOfView, Viewport, ClearFlags, TargetTexture) =
                before;
            RenderTexture.ReleaseTemporary(picture);
        }
    }
}
