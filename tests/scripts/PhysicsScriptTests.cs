/*
 * Builds a floor, a ball and a walker in Lua and checks rays, overlaps, sweeps and character moves
 * against positions worked out by hand. The queries all run before the first frame, so they see
 * the bodies where they were placed. Frames then pass to let the kick move the ball.
 */
namespace Scripts.Tests;

/// <summary>Queries, bodies and controllers as scripts use them.</summary>
public sealed class PhysicsScriptTests : ApiTest
{
    [Fact]
    public void A_script_finds_a_ball_with_a_ray_and_kicks_it()
    {
        State.DoString(File.ReadAllText(Repository.File("content/boot/scripts/Vectors.lua")));
        // The ball's centre is at 3 and its top at 3.5. A ray of length 5 from y = 9 ends at 4 and
        // misses it. The overlap finds two colliders because the walker comes later. Mask 256 is
        // layer 8 alone, which leaves out the floor. The sphere of radius 1 touches the floor's
        // top at 0.5 when its centre is at 1.5, after 9 - 1.5 = 7.5.
        State.DoString(
            """
            Stage.SceneObject.New("Floor"):AddComponent(Stage.BoxCollider).Size = Vector3.New(20, 1, 20)
            local ball = Stage.SceneObject.New("Ball")
            ball:AddComponent(Stage.SphereCollider).Center = Vector3.New(0, 3, 0)
            body = ball:AddComponent(Stage.RigidBody)
            body.Constraints = Stage.BodyConstraints.FreezeRotation
            local found, hit = Stage.Physics.Raycast(Vector3.New(0, 9, 0), Vector3.New(0, -1, 0), nil, 20)
            if found and hit.Body then hit.Body:AddForce(Vector3.New(8, 0, 0), Stage.ForceKind.Impulse) end

            assert(hit.Point.y == 3.5 and hit.Collider.Name == "Ball" and body:KillTweens() == 0)
            assert(not Stage.Physics.Raycast(Vector3.New(0, 9, 0), Vector3.New(0, -1, 0), 5, -1))
            assert(#Stage.Physics.OverlapSphere(Vector3.Zero, 5) == 2)
            local walker = Stage.SceneObject.New("Walker"):AddComponent(Stage.CharacterController)
            walker.Node.Position = Vector3.New(-5, 4, 0)
            assert(walker:Move(Vector3.New(0, -9, 0)) == Stage.CollisionSides.Below and walker.IsGrounded)
            assert(walker:SimpleMove(Vector3.New(0, 0, 1)))

            local above, below = Vector3.New(5, 9, 5), Vector3.New(5, -9, 5)
            assert(Stage.Physics.Linecast(above, below) and not Stage.Physics.Linecast(above, below, 256))
            found, hit = Stage.Physics.Linecast(above, below, nil, Stage.Physics.DefaultRaycastLayers)
            assert(found and hit.Node.Name == "Floor" and hit.Normal.y == 1)
            found, hit = Stage.Physics.SphereCast(above, 1, Vector3.New(0, -1, 0), nil, math.huge, Stage.Physics.AllLayers)
            assert(found and math.abs(hit.Distance - 7.5) < 0.01)
            """
        );
        Frames(25);

        // The impulse of 8 gives a body of mass 1 a speed of 8, and 25 frames of a fiftieth of a
        // second carry it 8 * 0.5 = 4.
        Assert.Equal(4f, State.DoString<float>("return body.Position.x"), 0.2f);
    }
}
