using Stage.Graphics;

namespace Stage;

/// <summary>
/// Draws the opaque surfaces of some layers once more with its own material, which gets the matrix "_WorldToProjector".
/// The projection is orthographic, along the object's forward axis.
/// </summary>
public sealed class Projector : Behaviour
{
    private static readonly int WorldToProjector = Shader.PropertyToId("_WorldToProjector");

    public SceneMaterial? Material { get; set; }

    /// <summary>The layer mask of what the projection leaves out.</summary>
    public int IgnoreLayers { get; set; }

    /// <summary>Half the height of the projected area.</summary>
    public float OrthographicSize { get; set; } = 5f;
    public float Aspect { get; set; } = 1f;
    public float NearClip { get; set; } = 0.1f;
    public float FarClip { get; set; } = 100f;

    private protected override void Joined() => StageHost.Current.Graphics.CameraDraws += Draw;

    private protected override void Left() => StageHost.Current.Graphics.CameraDraws -= Draw;

    private void Draw(CameraStep step, CameraView view)
    {
        if (step != CameraStep.AfterOpaque || Material == null || view.Camera.ReplacementShader != null)
            return;
        float width = OrthographicSize * Aspect;
        Matrix4x4 toView = Matrix4x4.Trs(Node.Position, Node.Rotation, new(1, 1, -1)).Inverse;
        Matrix4x4 projection = Matrix4x4.Orthographic(
            -width,
            width,
            -OrthographicSize,
            OrthographicSize,
            NearClip,
            FarClip
        );
        view.Commands.SetGlobalMatrix(WorldToProjector, toView * projection);
        view.DrawAgain(false, ~IgnoreLayers, "Forward", Material);
    }
}
