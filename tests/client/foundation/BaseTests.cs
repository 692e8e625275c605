/*
 * Checks the general helpers of the client: text as code points, geometry, node lookup, folder
 * copies, binary and comma-separated input, text files, cloning and two small rotation components.
 * Most tests hand literals to static methods of VQ_Base, VQ_ByteRead or VQ_File and compare the
 * result. Those that need scene objects, a scratch folder, the log or passing frames get them
 * through HostTest. Where a theory is used, its rows hold the edge cases.
 */
using Stage;
using VQ.Base;
using VQ.IO;

namespace Client.Tests;

public sealed class BaseTests : HostTest
{
    /// <summary>
    /// Conversion goes by code point and not by char: the emoji is two UTF-16 chars but gives the
    /// one number 128512. Both directions are checked, so a row must survive the round trip.
    /// </summary>
    [Theory]
    [InlineData("AB", "65.66")]
    [InlineData("😀", "128512")]
    [InlineData("", "")]
    public void Texts_travel_as_code_points(string text, string points)
    {
        Assert.Equal(points, VQ_Base.C2N(text));
        Assert.Equal(text, VQ_Base.N2C(points));
    }

    /// <summary>
    /// Decoding skips bad pieces instead of throwing: an empty piece, 55296 (0xD800, a lone
    /// surrogate), letters, a negative number, and 1114112, which is one past the highest code
    /// point 0x10FFFF.
    /// </summary>
    [Fact]
    public void Pieces_that_are_no_code_point_are_left_out() =>
        Assert.Equal("AB", VQ_Base.N2C("65..66.55296.x.-1.1114112"));

    /// <summary>
    /// Rounding goes upwards, so 65 gives 128 although 64 is closer. A power of two stays as it is,
    /// and zero and negative input give 0.
    /// </summary>
    [Theory]
    [InlineData(0, 0)]
    [InlineData(3, 4)]
    [InlineData(64, 64)]
    [InlineData(65, 128)]
    [InlineData(-5, 0)]
    public void Nearest_power_of_two(int value, int power) => Assert.Equal(power, VQ_Base.GetNearest2Pow(value));

    [Fact]
    public void A_target_straight_ahead_is_in_the_sector_wherever_it_stands()
    {
        SceneObject self = new("self");
        SceneObject target = new("target");
        // The angle to the target is zero in each round, but the many orientations vary the
        // rounding in the forward vector. A cosine pushed slightly above 1 must not make the
        // detection fail.
        for (int i = 1; i < 2000; i++)
        {
            self.Node.EulerAngles = new(i * 0.37f, i * 1.13f, 0f);
            target.Node.Position = self.Node.Forward * 3f;
            Assert.True(VQ_Base.SectorDetection(self, target, 4f, 5f));
        }
        // The target still stands 3 units away, so a reach of 2.9 excludes it although the angle
        // fits.
        Assert.False(VQ_Base.SectorDetection(self, target, 2.9f, 5f));
    }

    [Theory]
    [InlineData("Row/Icon", true)]
    [InlineData("Row/Label", false)] // only the second row has one
    [InlineData("Icon", false)]
    [InlineData("", false)]
    public void A_path_leads_through_the_first_child_of_each_name(string path, bool isFound)
    {
        SceneNode root = new SceneObject("List").Node;
        // Two separate children named Row are made, Icon under the first and Label under the
        // second. The lookup settles on the first Row and does not go back for the other, hence no
        // match for Row/Label.
        Below(Below(root, "Row"), "Icon");
        Below(Below(root, "Row"), "Label");
        Assert.Equal(isFound, VQ_Base.FindProperty<SceneNode>(root, path) != null);

        static SceneNode Below(SceneNode parent, string name)
        {
            SceneNode node = new SceneObject(name).Node;
            node.SetParent(parent);
            return node;
        }
    }

    /// <summary>
    /// The result depends on the order of the vectors: Right to Up is 90 and Up to Right is 270.
    /// Equal directions give 360 and not 0, so callers can't test for zero to find aligned vectors.
    /// </summary>
    [Fact]
    public void Parallel_vectors_are_a_full_turn_apart()
    {
        Assert.Equal(360f, VQ_Base.SignedAngleBetween(Vector3.Up, Vector3.Up, Vector3.Forward));
        Assert.Equal(90f, VQ_Base.SignedAngleBetween(Vector3.Right, Vector3.Up, Vector3.Forward), 1e-3f);
        Assert.Equal(270f, VQ_Base.SignedAngleBetween(Vector3.Up, Vector3.Right, Vector3.Forward), 1e-3f);
    }

    /// <summary>
    /// The second row puts the target inside the source. The copy must not take in its own output,
    /// or a folder named backup would show up in the listing below.
    /// </summary>
    [Theory]
    [InlineData("to")]
    [InlineData("from/a/backup/")]
    public void A_folder_is_copied_without_what_is_filtered_and_without_its_copy(string place)
    {
        string from = Path.Combine(Folder, "from");
        string to = Path.Combine(Folder, place);
        // These bytes are not valid UTF-8, so a copy that went through text would change them.
        VQ_File.WriteAllBytes(from + "/a/b/kept.bin", [0xFF, 0, 0xEF]);
        VQ_File.WriteAllBytes(from + "/skipped/x.bin", []);
        VQ_Base.SystemCopyDirectory(from, to, ["skipped"]);
        Assert.Equal([0xFF, 0, 0xEF], VQ_File.ReadAllBytes(to + "/a/b/kept.bin"));
        Assert.Equal(
            ["a", "b"],
            new DirectoryInfo(to).GetDirectories("*", SearchOption.AllDirectories).Select(d => d.Name)
        );
    }

    /// <summary>
    /// The bytes hold seven bits each, lowest first, and the lowest bit of the joined number
    /// carries the sign. 0xAC 0x02 is 44 + 2 * 128 = 300, which unfolds to 150. The return value is
    /// the count of bytes used.
    /// </summary>
    [Theory]
    [InlineData(new byte[] { 0x01 }, -1)]
    [InlineData(new byte[] { 0xAC, 0x02 }, 150)]
    [InlineData(new byte[] { 0xFF, 0xFF, 0xFF, 0xFF, 0x0F }, int.MinValue)]
    public void Zigzag_numbers(byte[] bytes, int value)
    {
        Assert.Equal(bytes.Length, VQ_ByteRead.ReadInt32Variant(bytes, 0, out int read));
        Assert.Equal(value, read);
    }

    [Fact]
    public void Lines_of_comma_separated_text()
    {
        const string text = "a,\"b,\"\"c\"\"\n\",\r\nlast,field";
        int at = 0;
        // The position is passed by reference and moves on to the next line. Inside quotes, commas
        // and line breaks belong to the field and a doubled quote is one quote; the comma before
        // the line end yields a last, empty field.
        Assert.Equal(["a", "b,\"c\"\n", ""], VQ_ByteRead.readCsvLine(text, ref at));
        Assert.Equal(["last", "field"], VQ_ByteRead.readCsvLine(text, ref at));
        Assert.Empty(VQ_ByteRead.readCsvLine(text, ref at));
    }

    [Fact]
    public void Written_texts_begin_with_a_mark_that_readers_of_text_drop_and_failures_are_silent()
    {
        string file = Folder + "/new/note.txt";
        VQ_File.WriteWithLine(file, ["a", "b"]);
        Assert.Equal([0xEF, 0xBB, 0xBF, (byte)'a'], VQ_File.ReadAllBytes(file)![..4]);
        Assert.Equal(["a", "b"], VQ_File.ReadWithLine(file)!);
        // The path runs through an existing file, so this write can't succeed. Neither it nor the
        // null text may throw or leave a line in the log.
        VQ_File.WriteAllText(file + "/below a file", "x");
        VQ_File.WriteAllText(file, null!);
        Assert.Null(VQ_File.ReadAllText(file + ".none"));
        Assert.Empty(Log);
    }

    private sealed class Bag : BaseObject
    {
        public List<Inventory> Items = [];
        public Bag? Self;
    }

    [Fact]
    public void A_clone_shares_nothing_and_keeps_its_own_rings()
    {
        Bag bag = new() { Items = [new() { ID = 7 }] };
        // The object refers to itself, so a clone that followed references without remembering
        // them would never finish. The copy's ring has to close on the copy, not on the source.
        bag.Self = bag;
        Bag copy = (Bag)bag.Clone();
        bag.Items[0].ID = 8;
        Assert.Equal("Inventory\n(System.Int32)   ID : 7\n", copy.Items[0].ToString());
        Assert.Same(copy, copy.Self);
    }

    [Fact]
    public void One_object_turns_and_its_leaning_child_stays_upright()
    {
        SceneObject turning = new("turning", typeof(Rotate));
        SceneObject upright = new("upright", typeof(DelEulerXZ));
        upright.Node.SetParent(turning.Node);
        upright.Node.EulerAngles = new(20f, 0f, 30f);
        // 45 frames of 0.02 s are 0.9 s, so 90 degrees means a turn of 100 degrees a second.
        Frames(45);
        Assert.Equal(90f, turning.Node.EulerAngles.Y, 0.1f);
        Assert.Equal(1f, upright.Node.Up.Y, 1e-4f);
    }
}
