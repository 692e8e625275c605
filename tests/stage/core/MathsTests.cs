using static Stage.Tests.PlacementTests;

namespace Stage.Tests;

public sealed class MathsTests
{
    [Theory]
    [InlineData(0, 0, 0)]
    [InlineData(10, 200, 30)]
    [InlineData(80, 10, 350)]
    [InlineData(90, 40, 0)] // straight down
    public void Euler_angles_apply_z_then_x_then_y_and_survive_the_quaternion(float x, float y, float z)
    {
        Vector3 point = new(1, 2, 3);
        Quaternion turn = Quaternion.Euler(x, y, z);
        Near(
            Quaternion.AngleAxis(y, Vector3.Up)
                * (Quaternion.AngleAxis(x, Vector3.Right) * (Quaternion.AngleAxis(z, Vector3.Forward) * point)),
            turn * point
        );
        Assert.True(Vector3.Distance(turn.EulerAngles, new(x, y, z)) < 0.01f, turn.EulerAngles.ToString());
    }

    [Theory]
    [InlineData(1, 2, 3)]
    [InlineData(0, 0, -1)] // straight back
    [InlineData(0, 5, 0)] // along the up axis
    [InlineData(-1, 0, -0.1f)]
    public void Every_direction_can_be_turned_to(float x, float y, float z)
    {
        Vector3 way = new(x, y, z);
        Vector3 normal = way;
        Vector3 tangent = Vector3.Up;
        Near(way.Normalized, Quaternion.LookRotation(way) * Vector3.Forward);
        Near(way.Normalized, Quaternion.FromToRotation(Vector3.Forward, way) * Vector3.Forward);
        Assert.Equal(
            Vector3.Angle(Vector3.Forward, way) / 4,
            Vector3.Angle(Vector3.Forward, Vector3.Slerp(Vector3.Forward, way, 0.25f)),
            0.01f
        );
        Vector3.OrthoNormalize(ref normal, ref tangent);
        Near(new(1, 1, 0), new(normal.Length, tangent.Length, Vector3.Dot(normal, tangent)));
    }

    [Fact]
    public void Zero_gives_no_NaN_and_steps_never_overshoot()
    {
        Assert.All(
            [
                Vector3.Zero.Normalized,
                Vector3.Project(Vector3.One, Vector3.Zero),
                Vector3.Slerp(Vector3.Zero, Vector3.Zero, 0.5f),
            ],
            v => Assert.Equal(Vector3.Zero, v)
        );
        Assert.All(
            [Quaternion.LookRotation(Vector3.Zero), Quaternion.FromToRotation(Vector3.Zero, Vector3.Up)],
            q => Assert.Equal(Quaternion.Identity, q)
        );
        Assert.Equal(Vector3.One, Vector3.MoveTowards(Vector3.Zero, Vector3.One, 5));
        Quaternion quarter = Quaternion.Euler(0, 90, 0);
        Assert.Equal(60, Quaternion.Angle(Quaternion.RotateTowards(Quaternion.Identity, quarter, 30), quarter), 0.01f);
        Assert.Equal(0, Quaternion.Angle(Quaternion.RotateTowards(Quaternion.Identity, quarter, 200), quarter));
    }

    [Theory]
    [InlineData("#ff8800", "FF8800FF")]
    [InlineData("#10203040", "10203040")]
    [InlineData("#f80", "FF8800FF")]
    [InlineData("Teal", "008080FF")]
    [InlineData("ff8800", null)]
    [InlineData("#ff880", null)]
    public void Colours_survive_text_and_other_spaces(string text, string? written)
    {
        Assert.Equal(written is not null, Color.TryParseHtml(text, out Color color));
        if (written is null)
            return;
        Color.ToHsv(color, out float h, out float s, out float v);
        Assert.All(
            [color, color.Linear.Gamma, Color.FromHsv(h, s, v).WithAlpha(color.A)],
            same => Assert.Equal(written, same.ToHtml())
        );
    }
}
