/*
 * Checks rays, casts and overlaps against colliders whose exact place is known from their size and
 * position. Most scenes run no frame between a change and the query, so a query has to see a new
 * position, scale or enabled state by itself. Other tests feed in values that are no numbers,
 * mirrored parents and layer filters, and follow the queries into a canvas raycaster and a camera
 * that avoids walls.
 */
using Stage;
using static Stage.Tests.Props;

namespace Stage.Tests;

public sealed class PhysicsQueryTests : HostTest
{
    [Theory]
    [InlineData(false, 0)]
    [InlineData(true, 0)]
    [InlineData(true, 2000)]
    public void Ground_rays_on_edges_and_vertices_all_hit_without_allocating(bool asMesh, float far)
    {
        TerrainData hills = Hills();
        Collider ground = Ground(hills, asMesh, new(far, 0, far));
        // Half steps on cells of one metre put each ray on a vertex, on an edge or in the middle
        // of a cell, which lies on the diagonal between its two triangles.
        for (float x = 0; x <= 40; x += 0.5f)
        for (float z = 0; z <= 40; z += 0.5f)
        {
            // From 499 a length of 500 reaches down to -1, just below the lowest hills at -0.6.
            Assert.True(Physics.Raycast(new(far + x, 499, far + z), -Vector3.Up, out RaycastHit hit, 500));
            Assert.Same(ground, hit.Collider);
            Assert.Equal(hills.GetInterpolatedHeight(x / 40, z / 40), hit.Point.Y, 0.002f);
            AssertNear(new(x / 40, z / 40, 0), new(hit.TextureCoord.X, hit.TextureCoord.Y, 0));
        }

        long before = GC.GetAllocatedBytesForCurrentThread();
        // The ground is hit only from above. The result is kept and asserted after the byte count
        // is read, so the count covers the ray alone.
        bool fromBelow = Physics.Raycast(new(far + 5, -9, far + 5), Vector3.Up);
        Assert.Equal(before, GC.GetAllocatedBytesForCurrentThread());
        Assert.False(fromBelow);
    }

    [Theory]
    [InlineData(typeof(BoxCollider))]
    [InlineData(typeof(SphereCollider))]
    [InlineData(typeof(CapsuleCollider))]
    [InlineData(typeof(CharacterController))]
    [InlineData(typeof(MeshCollider))]
    public void Queries_find_a_collider_where_its_parent_has_just_put_it(Type type)
    {
        SceneObject parent = new("Parent");
        var collider = (Collider)new SceneObject("Child").AddComponent(type);
        if (collider is MeshCollider mesh)
            (mesh.SharedMesh, mesh.Convex) = (LitSceneDrawnTests.Sphere(), true);
        collider.Node.SetParent(parent.Node, false);
        Assert.False(Physics.Raycast(Vector3.Zero, Vector3.Forward)); // starts inside
        parent.Node.Position = new(0, 0, 10);
        // Read while the parent's scale is still 1, the extent gives the factor for a half depth
        // of 2: an extent of 0.5 gives 4. The near side then lies at z = 8 for each type.
        parent.Node.LocalScale = Vector3.One * (2 / collider.Bounds.Extents.Z);

        Assert.True(Physics.Raycast(Vector3.Zero, Vector3.Forward, out RaycastHit ray));
        Assert.True(Physics.SphereCast(Vector3.Zero, 1, Vector3.Forward, out RaycastHit ball));
        Assert.True(Physics.CapsuleCast(-Vector3.Up, Vector3.Up, 0.5f, Vector3.Forward, out RaycastHit capsule));
        Assert.True(
            Physics.BoxCast(Vector3.Zero, Vector3.One * 3, Quaternion.Identity, Vector3.Forward, out RaycastHit box)
        );
        AssertNear(new(0, 0, 8), ray.Point, 0.02f);
        // Each distance is 8 less the half depth of the moving shape: 1 for the sphere, 0.5 for
        // the capsule and 3 for the box.
        AssertNear(new(7, 7.5f, 5), new(ball.Distance, capsule.Distance, box.Distance), 0.02f);
        // Three unit normals that face the caster add up to a length of 3.
        AssertNear(-Vector3.Forward * 3, ray.Normal + ball.Normal + box.Normal, 0.2f);
        AssertNear(new(0, 0, 8), collider.ClosestPoint(Vector3.Zero), 0.02f);
        Assert.False(Physics.Linecast(Vector3.Zero, new(0, 0, 7.9f)));
        // From z = 7 a radius of 1.1 reaches 8.1, past the near side, and 0.9 below stops at 7.9.
        Assert.Equal([collider], Physics.OverlapSphere(new(0, 0, 7), 1.1f));
        Assert.False(Physics.CheckSphere(new(0, 0, 7), 0.9f));
        collider.Enabled = false;
        Assert.False(Physics.Raycast(Vector3.Zero, Vector3.Forward));
    }

    [Fact]
    public void Layers_and_triggers_filter_hits_which_come_nearest_first()
    {
        Collider[] row = [.. Enumerable.Range(1, 4).Select(i => Add<SphereCollider>(new(0, 0, i * 2)))];
        row[0].Owner.Layer = 2;
        row[1].IsTrigger = true;
        row[3].Owner.Layer = 8;
        Ray ray = new(Vector3.Zero, Vector3.Forward);

        // The default mask leaves out layer 2 and triggers count, so the first sphere alone is
        // missing.
        Assert.Equal(row[1..], Physics.RaycastAll(ray).Select(hit => hit.Collider));
        Assert.Equal(row[2..], Physics.RaycastAll(ray, triggers: TriggerQuery.Ignore).Select(hit => hit.Collider));
        // 256 is 1 << 8, the mask of layer 8 alone.
        Assert.Same(row[3], Assert.Single(Physics.RaycastAll(ray, 100, 256)).Collider);
        // Three colliders lie on the ray, but the buffer holds two, and the count stops there.
        Assert.Equal(2, Physics.RaycastNonAlloc(ray, new RaycastHit[2]));
    }

    [Fact]
    public void A_wall_stops_a_following_camera_and_pointers_into_a_world_canvas()
    {
        Box(new(0, 0, -4), new(9, 9, 1));
        Camera camera = Add<Camera>(new(0, 0, -9));
        SceneObject sign = new("Sign", typeof(RectNode), typeof(Canvas), typeof(Stage.UI.Image));
        Canvas canvas = sign.GetComponent<Canvas>()!;
        (canvas.RenderMode, canvas.WorldCamera) = (CanvasRenderMode.World, camera);
        sign.Node.Position = Vector3.Zero;
        var raycaster = sign.AddComponent<Stage.UI.GraphicRaycaster>();
        Frames(1);
        // The wall stands between camera and sign, but it does not block until BlockingObjects
        // says so.
        Assert.Equal(1, Hits());
        raycaster.BlockingObjects = Stage.UI.GraphicRaycaster.BlockingKind.ThreeD;
        Assert.Equal(0, Hits());

        var pad = new SceneObject("Pad", typeof(RectNode)).AddComponent<Touching.TouchPad>();
        (pad.FollowCamera, pad.FollowTarget, pad.FollowOffset) = (camera.Node, sign.Node, camera.Node.Position);
        pad.DetectsWalls = true;
        Frames(1);
        // The wall's side towards the sign is at -3.5, and the camera stops 0.3 in front of it.
        // From there nothing covers the sign, so the last check hits again.
        AssertNear(new(0, 0, -3.2f), camera.Node.Position);
        Assert.Equal(1, Hits());

        int Hits()
        {
            List<Stage.UIEvents.RaycastResult> hits = [];
            raycaster.Raycast(new(null!) { Position = new(Screen.Width / 2, Screen.Height / 2) }, hits);
            return hits.Count;
        }
    }

    [Fact]
    public void NaN_zero_sizes_and_destroyed_targets_are_refused_or_ignored()
    {
        Vector3 nan = new(float.NaN, 0, 0);
        BoxCollider floor = Box(Vector3.Zero, new(9, 0, 9));
        RigidBody speck = Body<SphereCollider>(Vector3.Up);
        RigidBody lost = Body<BoxCollider>(new(3, 1, 0));
        RigidBody[] doll = Ragdoll(new(-2, 0, 0));
        speck.Node.LocalScale = Vector3.Zero;
        Frames(3);
        lost.Node.Position = nan;
        doll[0].AddForce(nan);
        // This torque is finite, but its square overflows a float.
        doll[0].AddTorque(Vector3.One * 1e30f);
        // Removes the chest's body, to which the head and both arms are joined, while the joints
        // are in use.
        StageObject.DestroyNow(doll[1]);
        Frames(50);

        Assert.Throws<ArgumentException>(() => floor.Size = nan);
        Assert.Throws<ArgumentException>(() => speck.Mass = float.NaN);
        Assert.False(Physics.Raycast(nan, -Vector3.Up) || Physics.Raycast(Vector3.Up, Vector3.Zero));
        Assert.False(Physics.SphereCast(Vector3.Up, float.NaN, -Vector3.Up) || Physics.CheckSphere(nan, 1));
        // The pelvis starts at 1: it must neither be flung away nor sink through the floor, which
        // has no thickness.
        Assert.InRange(doll[0].Position.Y, -0.1f, 1.1f);
        Assert.Empty(Log);
    }

    [Fact]
    public void A_mirrored_mesh_keeps_its_front_and_its_texture_coordinates()
    {
        TerrainData hills = Hills();
        Ground(hills, asMesh: true).Node.LocalScale = new(-1, 1, 1);

        // Mirroring maps x = 10 of the mesh to -10, so the texture coordinates are 10 / 40 and 30
        // / 40.
        Assert.True(Physics.Raycast(new(-10, 9, 30), -Vector3.Up, out RaycastHit hit));
        AssertNear(new(-10, hills.GetHeight(10, 30), 30), hit.Point);
        AssertNear(new(0.25f, 0.75f, 0), new(hit.TextureCoord.X, hit.TextureCoord.Y, 0));
        Assert.True(hit.Normal.Y > 0.9f);
        // A mirror reverses the winding of triangles. The upper side must still be the front, so a
        // ray from below passes.
        Assert.False(Physics.Raycast(new(-10, -9, 30), Vector3.Up));
    }

    [Theory]
    [InlineData(typeof(BoxCollider))]
    [InlineData(typeof(CapsuleCollider))]
    [InlineData(typeof(SphereCollider))]
    public void A_rotated_collider_below_a_mirrored_parent_lies_where_it_is_drawn(Type type)
    {
        SceneObject house = new("House");
        house.Node.LocalScale = new(-1, 1, 1);
        var beam = (Collider)new SceneObject("Beam").AddComponent(type);
        beam.Node.SetParent(house.Node, false);
        (beam.Node.LocalEulerAngles, beam.Node.LocalScale) = (new(20, 30, 40), new(0.2f, 3, 0.2f));
        // Neither node is shifted from the origin, so this point is also the direction of the
        // beam's long axis in the world.
        Vector3 along = beam.Node.TransformPoint(Vector3.Up).Normalized;

        Assert.True(Physics.Raycast(along * 9, -along, out RaycastHit hit));
        // Half of the scale of 3, measured along the beam.
        AssertNear(along * 1.5f, hit.Point);
    }
}
