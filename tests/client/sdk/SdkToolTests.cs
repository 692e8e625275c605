/*
 * Covers the static helpers for share pictures, addresses, time stamps and digests, and the
 * logger's switch. The picture helpers answer through callbacks, so those tests start the work,
 * step the host until the callback or the log shows it is done, and only then look at the files.
 * Picture supplies an image with a sharp edge in the middle, which makes it possible to tell which
 * source column a thumbnail column came from.
 */
using AppFrame;
using Stage;
using VQ.SDK;

namespace Client.Tests;

public class SdkToolTests : SdkTest
{
    /// <summary>Creates a picture whose left half is black and whose right half is white.</summary>
    private static byte[] Picture(int width)
    {
        Texture2D picture = new(width, 8);
        for (int i = 0; i < width * 8; i++)
            picture.SetPixel(i % width, i / width, i % width < width / 2 ? Color.Black : Color.White);
        return picture.EncodeToPng();
    }

    /// <summary>
    /// Turns the callback into a return value by stepping the host until it has been called.
    /// </summary>
    private (bool Made, string Path) Thumbnail(string name, int sourceWidth, int thumbWidth)
    {
        (bool, string)? result = null;
        SDKTool.CreateThumbImageFromFile(name, sourceWidth, 8, thumbWidth, 8, (made, path) => result = (made, path));
        StepUntil(() => result is not null);
        return result!.Value;
    }

    /// <summary>
    /// In the first case the step is 100 / 30 = 3 in whole numbers. White starts at source column
    /// 50, so thumbnail column 16 reads column 48, still black, and 17 reads 51. The last column
    /// reads only 87. In the second case each source column fills four, so white starts at 4 * 4 =
    /// 16.
    /// </summary>
    [Theory]
    [InlineData("a.png", 100, 30, "a_thumb.png", 17)] // every third column, so the right edge is left out
    [InlineData("a.jpg", 8, 32, "a_thumb_thumb.png", 16)] // smaller than its thumbnail
    public void A_thumbnail_samples_its_picture(
        string name,
        int sourceWidth,
        int thumbWidth,
        string thumbName,
        int firstWhite
    )
    {
        WholeFile.Write(SDKTool.GetShareImagePath(name), Picture(sourceWidth));
        string path = $"{Util.DataPath}ShareImage/{thumbName}";
        Assert.Equal((true, path), Thumbnail(name, sourceWidth, thumbWidth));
        byte[] jpeg = File.ReadAllBytes(path);
        // FF D8 opens a JPEG, so the thumbnail is one even though its name ends in .png.
        Assert.Equal([0xFF, 0xD8], jpeg[..2]);
        Assert.True(Texture2D.TryDecode(jpeg, out Texture2D? thumb));
        // JPEG is lossy, so white is recognised by a threshold instead of an exact value.
        Assert.Equal(firstWhite, Enumerable.Range(0, thumbWidth).First(x => thumb!.GetPixel(x, 4).R > 0.5f));
    }

    /// <summary>
    /// The cases fail at different points: no such file, an existing file with the ending .jpeg, a
    /// file that is no picture, and a width of zero.
    /// </summary>
    [Theory]
    [InlineData("missing.png", 4, "failureCB!")]
    [InlineData("a.jpeg", 4, "failureCB!")]
    [InlineData("text.png", 4, "sourceTex == null!")]
    [InlineData("a.png", 0, "=> is failure!")]
    public void A_thumbnail_that_cannot_be_made_is_a_failure_and_costs_no_file(
        string name,
        int thumbWidth,
        string error
    )
    {
        WholeFile.Write(SDKTool.GetShareImagePath("a.png"), Picture(8));
        WholeFile.Write(SDKTool.GetShareImagePath("a.jpeg"), Picture(8));
        WholeFile.Write(SDKTool.GetShareImagePath("text.png"), "no picture");
        Assert.Equal((false, ""), Thumbnail(name, 8, thumbWidth));
        Assert.EndsWith(error, Assert.Single(Log, line => line.Kind == LogKind.Error).Text);
        // The three sources are written in every case, so a count of three means that no partial
        // thumbnail stayed behind and no source was removed.
        Assert.Equal(3, Directory.GetFiles(SDKTool.GetShareImagePath("")).Length);
    }

    [Fact]
    public void A_packaged_picture_is_copied_whole_and_can_go_to_the_gallery()
    {
        byte[] picture = Picture(8);
        WholeFile.Write(Application.PackagedFilesPath + "/ShareImage/a.png", picture);
        SDKTool.PrepareShareImagePath("a.png");
        // The second request is made before the host has been stepped, so the two copies may
        // overlap. The folder must still end up with one complete file and no leftovers.
        SDKTool.PrepareShareImagePath("a.png");
        StepUntil(() => Log.Count(line => line.Text.StartsWith("a.png Data.Length")) == 2 && Host.Work.Count == 0);
        Assert.Equal(picture, File.ReadAllBytes(Assert.Single(Directory.GetFiles(SDKTool.GetShareImagePath("")))));

        string? saved = null;
        // The picture is saved from within the load callback, because the texture is only
        // available there.
        SDKTool.LoadTexture2DFromFile(
            "a.png",
            1,
            1,
            texture => SDKTool.SaveImageToGallery(texture, "album", "b.png", (_, path) => saved = path),
            null
        );
        StepUntil(() => saved is not null);
        Assert.True(File.Exists(saved));
    }

    [Fact]
    public void Addresses_stamps_and_digests_have_their_forms()
    {
        Assert.Equal("10.0.0.1", SDKTool.UrlToIp("http://10.0.0.1/a"));
        Assert.Contains("UriFormatException", SDKTool.UrlToIp("no address"));
        // Unlike UrlToIp, which returns the exception's text, this variant answers an unusable
        // address with an empty string.
        Assert.All([null, "", "no address", "file:///a"], url => Assert.Equal("", SDKTool.UrlToIp_New(url)));
        // The half second is cut off, not rounded up, and the count starts at local midnight.
        Assert.Equal(2, SDKTool.GetTimestamp(new DateTime(1970, 1, 1, 0, 0, 2, 500, DateTimeKind.Local)));
        // Seconds since 1970 outgrow a 32-bit int in January 2038, and the result must not wrap
        // around silently.
        Assert.Throws<OverflowException>(() => SDKTool.GetTimestamp(new DateTime(2040, 1, 1)));
        Assert.Equal(("", "900150983cd24fb0d6963f7d28e17f72"), (SDKTool.GetLowerMD5(""), SDKTool.GetLowerMD5("abc")));
    }

    [Fact]
    public void The_switch_silences_all_but_the_lines_that_must_be_seen()
    {
        SDKLogger.ExcName(null, "subject", new IOException("why"));
        // The switch reports its own change even when turning logging off. After that, Info and
        // Err leave nothing, and only Must still writes.
        SDKLogger.SetEnable(false);
        SDKLogger.Info(this, "info");
        SDKLogger.Err(this, "error {0}", 1);
        SDKLogger.Must(this, "must");
        Assert.Equal(
            [
                (LogKind.Error, "SDKLogger Exception: subject=>\nSystem.IO.IOException: why"),
                (LogKind.Log, "SDKLogger: SetEnable => False"),
                (LogKind.Log, "SdkToolTests: must"),
            ],
            Log
        );
    }
}
