/*
 * Drives a capsule-shaped walker through small scenes and checks where it ends up, what it touches
 * and whether it counts as grounded. Props builds the scenes: a floor box one high and centred at
 * -0.5 has its top at 0, and a walker rests on it with its centre at about 1.02. Move takes the
 * displacement of one call; SimpleMove takes a speed, scales it by the length of the frame and
 * adds the fall. Moving ground comes from Mover or from a body with a velocity, and there the
 * walker is judged relative to what carries it.
 */
using Stage;
using static Stage.Tests.Props;

namespace Stage.Tests;

public sealed class CharacterControllerTests : HostTest
{
    [Theory]
    [InlineData(0.25f, 0, true)]
    [InlineData(0.4f, 0, false)]
    [InlineData(0, 40, true)]
    [InlineData(0, 55, false)]
    public void It_climbs_only_low_steps_and_gentle_slopes(float step, float slope, bool climbs)
    {
        Box(new(0, -0.5f, 0), new(100, 1, 100));
        // Each case sets either a slope or a step height, and the zero leaves the other obstacle
        // out.
        if (slope > 0)
            Box(new(0, 0, 3), new(4, 0.01f, 30), new(-slope, 0, 0));
        // Box i spans the heights from step * i to step * (i + 1), and its front face is at z = 3
        // + 0.6 * i. With 0.25, the second stair starts at 3.6 and its top is at 0.5.
        for (int i = 0; i < 12 && step > 0; i++)
            Box(new(0, step * (i + 0.5f), 13 + i * 0.6f), new(4, step, 20));
        CharacterController walker = Add<CharacterController>(new(0, 1.1f, 0));

        // 200 moves of 0.04 cover 8 if nothing blocks, which is 5 past the foot of the obstacle.
        for (int i = 0; i < 200; i++)
            walker.Move(new(0, -0.05f, 0.04f));

        Assert.InRange(walker.Node.Position.Y, climbs ? 2.5f : 1f, climbs ? 9f : 1.2f);
        Assert.Equal(
            climbs ? CollisionSides.Below : CollisionSides.Below | CollisionSides.Sides,
            walker.CollisionFlags
        );
    }

    [Theory]
    [InlineData(0)]
    [InlineData(2000)]
    public void A_random_walk_is_never_inside_anything_and_never_falls_through(float far)
    {
        // The fixed seed repeats the same scene and walk, so the move number in a failure message
        // can be found again.
        Random random = new(7);
        Vector3 middle = new(far + 20, 0, far + 20);
        TerrainData hills = Hills();
        // The far case changes two things at once: coordinates around 2000, and a mesh in place of
        // the terrain.
        Ground(hills, asMesh: far > 0, new(far, 0, far));
        // Boxes with an odd index are also tilted by up to 70 degrees. Some are only 0.1 thick,
        // less than the longest single move of 0.6.
        for (int i = 0; i < 60; i++)
            Box(
                middle + new Vector3(random.Between(-14, 14), random.Between(-0.5f, 2), random.Between(-14, 14)),
                new(random.Between(0.1f, 4), random.Between(0.1f, 2), random.Between(0.1f, 4)),
                new(i % 2 * random.Between(0, 70), random.Between(0, 360), 0)
            );
        for (int i = 0; i < 10; i++)
            Box(middle + new Vector3(i * 0.4f, i * 0.2f, 0), new(0.4f, 0.2f, 4));
        CharacterController walker = Add<CharacterController>(middle + Vector3.Up * 9);
        // Queries leave layer 2 out by default, so CheckCapsule below does not find the walker
        // itself.
        walker.Owner.Layer = 2;

        var (heading, rise, walked) = (Vector3.Zero, 0f, 0f);
        for (int i = 0; i < 20_000; i++)
        {
            Vector3 from = walker.Node.Position;
            if (i % 25 == 0)
                heading =
                    Quaternion.Euler(0, random.Between(0, 360), 0) * Vector3.Forward * random.Between(0.01f, 0.6f);
            // The ground ends 20 from the middle. Past 16 the heading is replaced in each move, so
            // the walker turns back before it reaches the edge.
            if ((from - middle).Length > 16)
                heading = ((middle - from) with { Y = 0 }).Normalized * 0.2f;
            // In the air the rise drops by 0.01 per move, so a jump of 0.25 climbs for about 25
            // moves, to some 3 units. On the ground one move in 60 jumps on average, and the
            // others press down.
            rise =
                !walker.IsGrounded ? rise - 0.01f
                : random.Next(60) == 0 ? 0.25f
                : -0.05f;
            walker.Move(heading with { Y = rise });

            Vector3 at = walker.Node.Position;
            // Adds up the distance really covered: a walker that got stuck would pass the other
            // checks but stay below 3000.
            walked += Vector3.Distance(from, at);
            Assert.False(Physics.CheckCapsule(at - Vector3.Up / 2, at + Vector3.Up / 2, 0.5f), $"inside at move {i}");
            // The feet are 1 below the centre, so this allows them to sink in by just under 0.01.
            // The height lookup takes fractions of the 40 metre square.
            Assert.True(
                at.Y - 0.99f > hills.GetInterpolatedHeight((at.X - far) / 40, (at.Z - far) / 40),
                $"fell at move {i}"
            );
        }
        Assert.InRange(walked, 3000, 10_000);
    }

    [Fact]
    public void A_doorway_just_above_its_head_does_not_slow_it()
    {
        Box(new(0, -0.5f, 0), new(100, 1, 100));
        // The lintel's underside is at 2.1 and the walker's head at about 2.02, a gap of 0.08.
        Box(new(0, 2.6f, 2), new(4, 1, 0.3f));
        CharacterController walker = Add<CharacterController>(new(0, 1.02f, 0));

        for (int i = 0; i < 100; i++)
            Assert.Equal(CollisionSides.Below, walker.Move(new(0, -0.01f, 0.04f)));

        AssertNear(new(0, 1.02f, 4), walker.Node.Position, 0.01f);
    }

    [Fact]
    public void It_neither_bumps_into_what_it_carries_nor_triggers_it()
    {
        Box(new(0, -0.5f, 0), new(100, 1, 100));
        CharacterController hero = Add<CharacterController>(new(0, 1.02f, 0));
        // The shield overlaps the hero's own capsule, so it would push him away if it were not
        // ignored.
        Collider shield = Box(new(0.3f, 1, 0.3f), new(1, 1, 0.2f));
        Collider attack = Box(new(0, 1, 1), new(2, 2, 2));
        attack.IsTrigger = true;
        Sensor sensor = attack.Owner.AddComponent<Sensor>();
        shield.Node.SetParent(hero.Node);
        attack.Node.SetParent(hero.Node);
        CharacterController enemy = Add<CharacterController>(new(0, 1.02f, 1.5f));

        for (int i = 0; i < 50; i++)
        {
            hero.SimpleMove(Vector3.Zero);
            Frames(1);
        }

        AssertNear(new(0, 1.02f, 0), hero.Node.Position, 0.01f);
        // The trigger reaches from z = 0 to 2 and covers both characters, yet only one entry is
        // allowed: the enemy's.
        Assert.Equal(["+CharacterController"], sensor.Seen);
        // One move that would end beyond the enemy. Two radii of 0.5 bring the hero to a stop near
        // z = 0.5.
        hero.Move(Vector3.Forward * 2);
        Assert.True(hero.Node.Position.Z < 0.6f, "It walked through the enemy.");
    }

    /// <summary>The ferry's deck also goes up, so the passenger must neither sink in nor float above it.</summary>
    [Theory]
    [InlineData(false, 0.1f)]
    [InlineData(false, 0.02f)]
    [InlineData(false, 1 / 144f)]
    [InlineData(true, 0.1f)]
    [InlineData(true, 1 / 144f)]
    public void A_ferry_carries_who_stands_on_it_until_it_or_he_is_put_elsewhere(bool isParent, float frame)
    {
        Host.Clock.Step = frame;
        Mover ferry = Box(new(50, -0.5f, 0), new(10, 1, 10)).Owner.AddComponent<Mover>();
        (ferry.Speed, ferry.Turn) = (new(3, 1, 0), 40);
        // He stands off the ferry's centre, so its turning must carry him round as well as along.
        CharacterController hero = Add<CharacterController>(new(52, 1.02f, 1));
        if (isParent)
            hero.Node.SetParent(ferry.Node);
        Frames(1);
        hero.SimpleMove(Vector3.Zero);
        // Measured in the ferry's own space, where a passenger who is carried rightly keeps one
        // place.
        Vector3 place = ferry.Node.InverseTransformPoint(hero.Node.Position);

        for (float time = 0; time < 3; time += frame)
        {
            Host.Step();
            Assert.True(hero.SimpleMove(Vector3.Zero));
            AssertNear(place, ferry.Node.InverseTransformPoint(hero.Node.Position), 0.03f);
            // The ferry's own speed of more than 3 must not show up in the passenger's velocity.
            AssertNear(Vector3.Zero, hero.Velocity, 0.5f);
        }
        Assert.True(ferry.Node.Position.X > 58);

        hero.Node.Position += Vector3.Up * 50;
        Vector3 above = hero.Node.Position;
        // A move of zero would reveal any leftover carrying or pull back to the deck.
        hero.Move(Vector3.Zero);
        AssertNear(above, hero.Node.Position, 0.01f);
    }

    [Fact]
    public void A_cart_is_not_pushed_by_the_driver_who_stands_on_it()
    {
        Box(new(0, -0.5f, 0), new(99, 1, 99));
        RigidBody cart = Body<BoxCollider>(new(0, 0.5f, 0));
        // His feet start 0.1 inside the cart and 0.3 off its centre, so a push would show both as
        // a shift and as a tilt.
        CharacterController driver = Add<CharacterController>(new(0.3f, 1.9f, 0));
        driver.Owner.AddComponent<BoxCollider>();
        driver.Node.SetParent(cart.Node);
        Frames(50);

        AssertNear(new(0, 0.5f, 0), cart.Position, 0.01f);
        Assert.Equal(1, cart.Node.Up.Y, 0.001f);
    }

    /// <summary>Between two steps of the physics, the lift is drawn below the place where it carries.</summary>
    [Theory]
    [InlineData(0.1f)]
    [InlineData(1 / 144f)]
    public void Who_stands_on_a_rising_body_that_is_his_parent_keeps_his_place(float frame)
    {
        Host.Clock.Step = frame;
        RigidBody lift = Body<BoxCollider>(new(0, 0.5f, 0));
        (lift.UseGravity, lift.Velocity) = (false, new(0, 6, 0));
        CharacterController hero = Add<CharacterController>(new(0.3f, 2.02f, 0));
        hero.Node.SetParent(lift.Node);
        for (float time = 0; time < 2; time += frame)
        {
            Host.Step();
            Assert.True(hero.SimpleMove(Vector3.Zero), $"in the air after {time} s");
            // The local position is relative to the drawn lift. At 6 per second, 0.015 s between
            // the drawn and the simulated lift is 0.09, well over this tolerance.
            AssertNear(new(0.3f, 1.52f, 0), hero.Node.LocalPosition, 0.02f);
        }
        Assert.InRange(lift.Position.Y, 11, 13);
    }

    [Fact]
    public void Ground_that_is_teleported_away_leaves_it_behind()
    {
        // Speed stays zero, so the ferry moves only when its node is set below.
        Mover ferry = Box(new(0, -0.5f, 0), new(10, 1, 10)).Owner.AddComponent<Mover>();
        CharacterController hero = Add<CharacterController>(new(0, 1.02f, 0));
        for (int i = 0; i < 10; i++)
        {
            Frames(1);
            hero.SimpleMove(Vector3.Zero);
        }
        // The deck is 10 wide, so its near edge is now at 15 and nothing is left below the hero.
        ferry.Node.Position += Vector3.Right * 20;
        hero.SimpleMove(Vector3.Zero);

        Assert.False(hero.IsGrounded);
        Assert.Equal(0, hero.Node.Position.X, 0.01f);
    }

    /// <summary>A cliff is too steep, so nobody stands on it to jump again; he slides down.</summary>
    [Theory]
    [InlineData(30, true)]
    [InlineData(60, false)]
    [InlineData(80, false)]
    public void It_cannot_jump_up_a_slope_that_is_too_steep_to_walk_up(float slope, bool climbs)
    {
        Box(new(0, -0.5f, 0), new(100, 1, 100));
        Box(new(0, 0, 0), new(10, 0.1f, 100), new(-slope, 0, 0));
        CharacterController hero = Add<CharacterController>(new(0, 1.3f, -1));
        float rise = 0;
        float highest = 0;
        for (int i = 0; i < 480; i++)
        {
            // Rise is a speed per second. A jump at 5 gains about 1.27, since 25 / (2 * 9.81) =
            // 1.27, so passing a height of 4 takes repeated landings on the slope.
            rise = hero.IsGrounded ? 5 : rise - 9.81f / 60;
            hero.Move(new Vector3(0, rise, 3) / 60);
            highest = MathF.Max(highest, hero.Node.Position.Y);
        }
        Assert.Equal(climbs, highest > 4);
    }

    [Fact]
    public void It_stands_in_a_gap_between_two_steep_slopes()
    {
        // The two slabs form a V that meets at z = 0. Each is too steep to stand on alone, so the
        // footing must come from touching both.
        Box(new(0, 0, 2), new(10, 0.1f, 8), new(-60, 0, 0));
        Box(new(0, 0, -2), new(10, 0.1f, 8), new(60, 0, 0));
        CharacterController hero = Add<CharacterController>(new(0, 3, 0));
        Frames(1);
        for (int i = 0; i < 200; i++)
            hero.SimpleMove(Vector3.Zero);

        Assert.True(hero.IsGrounded);
    }

    [Theory]
    [InlineData(0, 10)]
    [InlineData(15, 60)]
    [InlineData(40, 60)]
    [InlineData(40, 144)]
    public void It_stays_on_the_ground_while_it_walks_downhill(float slope, int rate)
    {
        Host.Clock.Step = 1f / rate;
        Box(new(0, 0, 0), new(10, 0.1f, 100), new(slope, 0, 0));
        CharacterController hero = Add<CharacterController>(new(0, 1.3f, 0));
        Frames(1);
        // One second without walking lets him drop the last bit and settle.
        for (int i = 0; i < rate; i++)
            hero.SimpleMove(Vector3.Zero);
        // On 40 degrees at 60 frames the ground falls away by 0.07 per move, while gravity from
        // rest gives under 0.003. Without being held to the ground he would be in the air at once.
        for (int i = 0; i < rate * 3; i++)
            Assert.True(hero.SimpleMove(Vector3.Forward * 5), $"in the air at frame {i}");

        Assert.Equal(15, hero.Node.Position.Z, 0.5f);
    }

    [Fact]
    public void Simple_moves_fall_under_gravity_but_gather_no_speed_on_the_ground_or_while_disabled()
    {
        Box(new(0, -0.5f, 0), new(100, 1, 6));
        CharacterController walker = Add<CharacterController>(new(0, 3, 0));
        Frames(1);
        // The upward 50 must be ignored. Each move counts 0.02 s, so the fall is 9.81 * 0.02 *
        // 0.02 * (1 + 2 + ... + 25) = 1.275.
        Assert.False(Walk(25, new(2, 50, 0)));
        AssertNear(new(1, 3 - 1.275f, 0), walker.Node.Position, 0.01f);
        Assert.True(Walk(200, Vector3.Right * 2));
        AssertNear(new(2, 0, 0), walker.Velocity, 0.02f);

        walker.Node.Position = new(0, 9, 0);
        Assert.False(Walk(1, Vector3.Zero));
        walker.Enabled = false;
        // If these moves gathered speed, it would be 98 per second, and the single move after them
        // would drop him by about 2.
        Walk(500, Vector3.Zero);
        walker.Enabled = true;
        Walk(1, Vector3.Zero);
        Assert.InRange(walker.Node.Position.Y, 8.95f, 9f);

        // ToList makes the lazy sequence carry out the moves. The result is that of the last one,
        // so frames must be at least 1.
        bool Walk(int frames, Vector3 speed) =>
            Enumerable.Range(0, frames).Select(_ => walker.SimpleMove(speed)).ToList()[^1];
    }
}
