/*
 * Packs 180 templates that each refer to all 180, themselves included, which makes 32,400 links
 * between their archives. The test loads two, releases them in turn and limits the time a release
 * may take, as following every path through such links would grow out of hand.
 */
using System.Diagnostics;
using Stage;

namespace Client.Tests;

/// <summary>Windows that all refer to each other, as menus do that lead to one another.</summary>
public sealed class LinkedArchivesTests()
    : ArchiveTest([
        ("pack.json", """{ "archives": {} }"""),
        .. Windows.Select(name => ($"{name}.template.json", Template)),
    ])
{
    /// <summary>
    /// Must stand before Template, whose initializer reads it: static fields are set in the order
    /// of the text.
    /// </summary>
    private static readonly string[] Windows = [.. Enumerable.Range(0, 180).Select(number => $"window{number}")];
    private static readonly string Template =
        $$"""{ "VQ_SceneObjectRefrences": { "Refrences1": [{{string.Join(", ", Windows.Select(name => $"\"{name}\""))}}] } }""";

    [Fact]
    public void Closing_one_does_not_hold_up_the_game_and_closing_the_last_closes_all()
    {
        SceneObject first = Resources.LoadAsset<SceneObject>("window0")!;
        SceneObject last = Resources.LoadAsset<SceneObject>("window1")!;
        long start = Stopwatch.GetTimestamp();
        Resources.UnloadAsset(first);
        Assert.InRange(Stopwatch.GetElapsedTime(start).TotalSeconds, 0, 1); // it took seconds once
        Frames(2);
        // The second window still reaches every archive, so none may close yet.
        Assert.Equal(Windows.Length, OpenFiles);
        Resources.UnloadAsset(last);
        Assert.InRange(Stopwatch.GetElapsedTime(start).TotalSeconds, 0, 2);
        Host.TargetFrameRate = 0; // closes all in one step
        Frames(2);
        Assert.Equal(0, OpenFiles);
    }
}
