using Stage;
using Stage.Navigation;

namespace Stage.Tests;

public sealed class NavMeshTests : NavigationTest
{
    [Fact]
    public void A_path_bends_around_a_wall_and_keeps_the_radius_from_it()
    {
        Block(9, 0, 11, 15);
        Bake(new() { Simplify = 0 });

        NavPath path = PathBetween(new(2, 0, 2), new(18, 0, 2));

        Assert.Equal(NavPathStatus.Complete, path.Status);
        Assert.Equal((new Vector3(2, 0, 2), new Vector3(18, 0, 2)), (path.Corners[0], path.Corners[^1]));
        Assert.InRange(LengthOf(path), 32, 33);
        Bounds wall = Bounds.MinMax(new(9, 0, 0), new(11, 3, 15));
        Assert.All(
            path.Corners[1..^1],
            corner => Assert.InRange((wall.ClosestPoint(corner) - corner).Length, 0.3f, 0.7f)
        );
    }

    [Theory]
    [InlineData(0, 0.35f, NavPathStatus.Complete)] // a step
    [InlineData(0, 0.5f, NavPathStatus.Partial)]
    [InlineData(1.9f, 3, NavPathStatus.Complete)] // a lintel
    [InlineData(1.7f, 3, NavPathStatus.Partial)]
    public void Step_and_height_decide_what_can_be_passed(float bottom, float top, NavPathStatus expected)
    {
        Block(8, 0, 12, 20, bottom, top);
        Bake();

        NavPath path = PathBetween(new(2, 0, 5), new(18, 0, 5));

        Assert.Equal(expected, path.Status);
        AssertNear(new(expected == NavPathStatus.Complete ? 18 : 7.5f, 0, 5), path.Corners[^1]);
    }

    [Theory]
    [InlineData(40, NavPathStatus.Complete)]
    [InlineData(25, NavPathStatus.Partial)]
    public void A_bridge_is_a_second_floor_that_a_gentle_ramp_leads_to(float slope, NavPathStatus expected)
    {
        Block(8, 8, 16, 12, 2.8f, 3);
        Baker.AddSurface([new(3, 0, 8), new(3, 0, 12), new(8, 3, 12), new(3, 0, 8), new(8, 3, 12), new(8, 3, 8)]);
        Bake(new() { Slope = slope });

        Assert.Equal(2, PathBetween(new(12, 0, 2), new(12, 0, 18)).Corners.Length);
        NavPath up = PathBetween(new(12, 0, 10), new(12, 3, 10));
        Assert.Equal(expected, up.Status);
        Assert.Equal(expected == NavPathStatus.Complete, up.Corners.Any(corner => corner.X < 4));
    }

    [Fact]
    public void Sampling_finds_the_nearest_floor_and_none_inside_a_solid()
    {
        Block(5, 5, 15, 15, 0, 8);
        Bake();

        Assert.True(NavMesh.SamplePosition(new(7, 0, 10), out NavHit hit, 1000, 1));
        AssertNear(new(4.5f, 0, 10), hit.Position);
        Assert.Equal((2.5f, 1), (hit.Distance, hit.Mask));
        Assert.True(NavMesh.SamplePosition(new(205, 0, 10), out hit, 1000, 1));
        AssertNear(new(19.5f, 0, 10), hit.Position);
        Assert.False(NavMesh.SamplePosition(new(7, 0, 10), out _, 2.4f, 1));
        Assert.False(NavMesh.SamplePosition(new(2, 0, 2), out _, 1000, 2));
        Assert.False(NavMesh.SamplePosition(new(2, 0, 2), out _, 1000, new NavFilter { AgentTypeId = 1 }));
        Assert.False(NavMesh.SamplePosition(new(float.NaN, 0, 2), out _, 1000, 1));
    }

    [Fact]
    public void A_point_beside_a_bridge_and_level_with_it_is_sampled_onto_the_bridge()
    {
        Block(4, 8, 16, 12, 2.8f, 3);
        Bake();

        Assert.True(NavMesh.SamplePosition(new(10, 3, 13.5f), out NavHit hit, 100, 1));

        AssertNear(new(10, 3, 11.5f), hit.Position);
    }

    /// <summary>
    /// Rounding puts such a ray a little to either side of the edge, the more the farther from the origin.
    /// </summary>
    [Theory]
    [InlineData(0)]
    [InlineData(1500)]
    public void A_ray_along_any_edge_meets_no_wall(float offset)
    {
        Random random = new(1);
        float Next(float most) => random.NextSingle() * most;
        Vector3 corner = new(offset, 0, offset);
        NavBaker baker = new();
        baker.AddBox(Box(offset, offset, offset + 20, offset + 20, -1, 0));
        for (int i = 0; i < 20; i++)
            baker.AddBox(
                Matrix4x4.Trs(
                    corner + new Vector3(Next(20), 0, Next(20)),
                    Quaternion.Euler(0, Next(90), 0),
                    new(Next(6), 20, 0.5f)
                )
            );
        NavMeshData mesh = Bake().Data = baker.Bake(new() { Cell = 0.3f });
        Vector3[] corners = mesh.GetTriangles();

        for (int edge = 0; edge < corners.Length; edge++)
        {
            var (start, end) = (corners[edge], corners[edge / 3 * 3 + (edge + 1) % 3]);
            var (from, to) = (Vector3.Lerp(start, end, Next(1)), Vector3.Lerp(start, end, Next(1)));
            if (edge % 2 == 0)
                to = Vector3.MoveTowards(from, to, 0.05f); // An agent's step in one frame.
            Assert.False(NavMesh.Raycast(from, to, out NavHit hit, new()), $"from {from} to {to}");
            AssertNear(to, hit.Position);

            // A long ray gets at least to the edge's end.
            Vector3 along = (end - start).Normalized;
            Assert.True(NavMesh.Raycast(from, from + along * 1000, out hit, new()));
            Assert.True(hit.Distance > Vector3.Distance(from, end) - 0.02f, $"from {from} to {end}");
        }
    }

    [Fact]
    public void Heights_follow_a_terrain_inside_large_triangles()
    {
        float[] heights =
        [
            .. Enumerable.Range(0, 21 * 21).Select(i => 3 + MathF.Sin(i % 21 * 0.4f) + MathF.Cos(i / 21 * 0.3f)),
        ];
        TerrainData terrain = new(new(20, 10, 20), 20, heights);
        Baker.AddTerrain(terrain, new(30, 1, 0));
        Bake();

        for (float at = 1.1f; at < 19; at += 0.7f)
        {
            Vector3 ground = new(30 + at, 1 + terrain.GetInterpolatedHeight(at / 20, 1 - at / 20), 20 - at);
            Assert.True(NavMesh.SamplePosition(ground + Vector3.Up, out NavHit hit, 2, -1));
            AssertNear(ground, hit.Position, 0.03f);
        }
    }

    [Fact]
    public void Areas_can_be_masked_out_or_made_expensive()
    {
        Baker.AddArea(Box(8, 0, 12, 14), "Water");
        Bake();
        int water = NavMesh.GetAreaFromName("Water");
        NavFilter wading = new();
        wading.SetAreaCost(water, 10);
        var (from, to) = (new Vector3(2, 0, 8), new Vector3(18, 0, 8));

        Assert.Equal(16, LengthOf(PathBetween(from, to)), 0.01f);
        Assert.Equal(20.97f, LengthOf(PathBetween(from, to, wading)), 0.01f);
        Assert.Equal(20.97f, LengthOf(PathBetween(from, to, new() { AreaMask = ~(1 << water) })), 0.01f);
    }

    [Fact]
    public void A_ray_meets_a_slanted_wall_with_its_true_normal()
    {
        Quaternion turn = Quaternion.Euler(0, 25, 0);
        Baker.AddBox(Matrix4x4.Trs(new(10, 1, 10), turn, new(2, 4, 14)));
        Bake();

        Assert.True(NavMesh.Raycast(new(2, 0, 10), new(18, 0, 10), out NavHit hit, new()));
        Assert.InRange(Vector3.Angle(turn * -Vector3.Right, hit.Normal), 0, 2);
        Vector3 along = Vector3.Cross(hit.Normal, Vector3.Up);
        for (float distance = -3; distance <= 3; distance += 0.1f)
            Assert.False(NavMesh.Raycast(hit.Position, hit.Position + along * distance, out _, new()));
        Assert.True(NavMesh.Raycast(hit.Position, hit.Position - hit.Normal, out hit, new()));
        Assert.Equal(0, hit.Distance, 0.001f);
    }

    [Theory]
    [InlineData(12, false)]
    [InlineData(6, true)] // The blocks touch at a corner, which leaves no way through.
    public void A_ray_grazes_walls_on_both_sides(float secondBlock, bool isBlocked)
    {
        Block(4, 6, 6, 10);
        Block(secondBlock, 10, secondBlock + 2, 14);
        Bake(new() { Radius = 0, Simplify = 0 });

        Assert.Equal(isBlocked, NavMesh.Raycast(new(1, 0, 10), new(19, 0, 10), out _, new()));
        Assert.Equal(isBlocked, NavMesh.Raycast(new(19, 0, 10), new(1, 0, 10), out _, new()));
    }

    [Fact]
    public void Borders_between_areas_leave_no_seams()
    {
        Random random = new(1);
        float Next(float most) => random.NextSingle() * most;
        for (int i = 0; i < 150; i++)
            Baker.AddArea(
                Matrix4x4.Trs(new(Next(20), 0, Next(20)), Quaternion.Euler(0, Next(90), 0), new(Next(6), 2, Next(1))),
                "Road",
                1 + i % 3
            );
        Bake();

        for (float z = 1; z < 19; z += 0.1f)
            Assert.False(NavMesh.Raycast(new(1, 0, z), new(19, 0, 20 - z), out _, new()), $"from z = {z}");
    }

    /// <summary>
    /// Simplifying outlines must neither cut connections nor make new ones, and paths stay on the mesh.
    /// </summary>
    [Fact]
    public void Random_maps_keep_their_connections_when_simplified()
    {
        Random random = new(1);
        float Next(float most) => random.NextSingle() * most;
        NavSurface surface = Bake();
        for (int map = 0; map < 30; map++)
        {
            NavBaker baker = new();
            baker.AddBox(Box(0, 0, 20, 20, -1, 0));
            for (int i = 0; i < 30; i++)
            {
                Matrix4x4 box = Matrix4x4.Trs(
                    new(Next(20), 0, Next(20)),
                    Quaternion.Euler(0, Next(90), 0),
                    new(Next(6), 20, Next(2))
                );
                if (i % 3 == 0)
                    baker.AddArea(box, "Road");
                else
                    baker.AddBox(box);
            }
            surface.Data = baker.Bake(new() { Radius = 0.3f, Simplify = 0 });
            Vector3[] points =
            [
                .. Enumerable.Range(0, 300).Select(_ => new Vector3(Next(20), 0, Next(20))).Where(IsInTheOpen).Take(12),
            ];
            NavPathStatus[] exact = [.. points.Select(point => PathBetween(points[0], point).Status)];

            surface.Data = baker.Bake(new() { Radius = 0.3f });
            NavPath[] paths = [.. points.Select(point => PathBetween(points[0], point))];
            Assert.Equal(exact, paths.Select(path => path.Status));
            foreach (var (from, to) in paths.SelectMany(path => path.Corners.Zip(path.Corners.Skip(1))))
                for (float along = 0; along < 1; along += 0.1f)
                    Assert.True(NavMesh.SamplePosition(Vector3.Lerp(from, to, along), out _, 0.001f, -1), $"map {map}");
        }

        static bool IsInTheOpen(Vector3 point) =>
            Enumerable
                .Range(0, 8)
                .All(i =>
                    !NavMesh.Raycast(point, point + Quaternion.Euler(0, 45 * i, 0) * Vector3.Right * 0.6f, out _, new())
                );
    }
}
