using Stage;
using VQ.Manager;
using VQ.UI;

namespace Client.Tests;

/// <summary>Whole screens of scripts, used by touch.</summary>
public sealed class GalleryTests : GalleryTest
{
    [Fact]
    public void Touches_reach_the_screens_script()
    {
        Play("OpenGallery(100)");
        VQ_UIListView list = Part("Panel/Items").GetComponent<VQ_UIListView>()!;
        foreach (string name in new[] { "Plain", "Invalid", "Repeat", "Off" })
            Tap(On("Panel/Buttons/" + name));
        Tap(On("Panel/Values/Volume", 0.2f));
        foreach (int index in new[] { 2, 4 })
            Tap(On((RectNode)list.GetCell(index)!.Node)); // every fifth item is out of use
        Assert.Equal(
            ["click Plain", "click Repeat", "switch Off true", "value Volume 0.2 0", "selected 2 Item 3"],
            Heard
        );

        // The joystick is anchored in a corner, but its knob is anchored in the centre.
        Fingers.Press(0, On("Skill"));
        Fingers.Move(0, On("Skill", 0.5f, 2f));
        Fingers.Release(0, On("Skill", 0.5f, 2f));
        Assert.Equal(
            "0 60",
            Lua.DoString<string>("return math.floor(Gallery.aim.x + 0.5) .. ' ' .. math.floor(Gallery.aim.y + 0.5)")
        );

        // A press that becomes a drag scrolls, and selects nothing.
        Vector2 from = On("Panel/Items", 0.5f, 0.2f);
        Fingers.Press(0, from);
        for (int i = 1; i <= 10; i++)
        {
            Fingers.Move(0, from + new Vector2(0f, 30f * i));
            Frames(1);
        }
        Fingers.Release(0, from + new Vector2(0f, 300f));
        Assert.Equal([2], list.selectedIndexs!);
        Assert.True(list.GetCell(0) == null && list.GetCell(11) != null);

        Tap(On("Close"));
        Assert.True(list == null);
        Collect();
        Assert.Equal(
            "true false",
            Lua.DoString<string>(
                "return tostring(Gallery.close:IsNil()) .. ' ' .. tostring((pcall(Gallery.list.Clear, Gallery.list)))"
            )
        );
        AssertNoErrors();
    }

    [Fact]
    public void Opening_and_closing_leaves_memory_objects_and_references_where_they_began()
    {
        Play("");
        Rounds(100); // tables and pools grow to their size
        var before = Count();
        Rounds(Environment.GetEnvironmentVariable("LONG_TESTS") == "1" ? 5000 : 100);
        var after = Count();
        Assert.Equal(before.Held, after.Held);
        // Leaked screens would use many times this much memory.
        Assert.InRange(after.Kilobytes - before.Kilobytes, int.MinValue, 1024);
        Assert.InRange(after.ScriptKilobytes - before.ScriptKilobytes, int.MinValue, 256);
        Assert.True(VQ_ViewManager.IsInCache("Question"));
    }

    private void Rounds(int count)
    {
        for (int i = 0; i < count; i++)
        {
            Lua.DoString("OpenGallery(100)");
            Frames(3);
            Tap(On("Panel/Buttons/Plain"));
            Tap(On("Panel/Items"));
            Tap(On("Panel/Buttons/Realm"));
            Lua.DoString("OpenQuestion()");
            Frames(1);
            Lua.DoString("CloseBoth()");
            Frames(7);
            AssertNoErrors();
            lock (Log)
                Log.Clear();
        }
    }

    /// <summary>
    /// Alternates Lua and .NET garbage collection, because each frees objects that the other then can collect.
    /// </summary>
    private void Collect()
    {
        for (int i = 0; i < 4; i++)
        {
            Frames(10);
            Lua.Collect();
            GC.Collect();
            GC.WaitForPendingFinalizers();
        }
    }

    private ((int Objects, int References, int Wrapped, int Tweens) Held, long Kilobytes, int ScriptKilobytes) Count()
    {
        Collect();
        var held = (
            ObjectTable.OfType<StageObject>().Count,
            Lua.ReferenceCount,
            Lua.ObjectCount,
            Tweening.Tweens.Find(null).Count
        );
        return (held, GC.GetTotalMemory(true) / 1024, Lua.MemoryKilobytes);
    }
}
