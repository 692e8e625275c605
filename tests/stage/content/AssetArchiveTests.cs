/*
 * Packs small asset archives in memory or on disk and checks how they open, find assets by name,
 * resolve references between archives, let go of objects and refuse damaged bytes. Text, Archive
 * and ReadAll go straight to PackFile, so that a test controls names, key and bytes; the tests
 * about references pack JSON sources through ContentTests.PackInto and open the resulting bundles.
 * AssetArchive.SetKey is static and governs the openings after it. Work spread over frames is
 * driven by StepUntil and Frames.
 */
using System.Text;
using Stage.Assets;
using Stage.Content;

namespace Stage.Tests;

public sealed class AssetArchiveTests : HostTest
{
    private const string Key = "0123456789abcdef";

    /// <summary>
    /// Lays out the stored form of a text asset: a default ContentRecord, then the UTF-8 bytes with
    /// no length before them, so the text runs to the end of the entry.
    /// </summary>
    private static byte[] Text(string text)
    {
        using MemoryStream bytes = new();
        BinaryWriter to = new(bytes);
        new ContentRecord().Write(to);
        to.Write(Encoding.UTF8.GetBytes(text));
        return bytes.ToArray();
    }

    /// <summary>
    /// A null key reaches PackFile.Write as null; such an archive opens in the tests below without
    /// a call of SetKey.
    /// </summary>
    private static byte[] Archive(string? key, params (string Path, string Text)[] assets)
    {
        using MemoryStream archive = new();
        PackFile.Write(
            archive,
            [.. assets.Select(a => (new PackEntry(a.Path, typeof(TextAsset).FullName!, []), Text(a.Text)))],
            key is null ? null : PackFile.KeyOf(key)
        );
        return archive.ToArray();
    }

    [Fact]
    public void Names_are_bare_and_without_regard_to_case_and_a_second_load_gives_the_same_object()
    {
        AssetArchive.SetKey(Key);
        string file = Path.Combine(Folder, "sword.bundle");
        File.WriteAllBytes(file, Archive(Key, ("UI/Sword", "steel"), ("b", new string('x', 100_000))));
        var opening = AssetArchive.LoadFromFileAsync("file://" + file);
        AssetArchive archive = opening.Result!; // asking finishes it at once
        Assert.True(opening.IsDone);
        // The listed names lose their folder and capitals, while the loaded object keeps the name
        // Sword.
        Assert.Equal(["sword", "b"], archive.GetAllAssetNames());
        var sword = archive.LoadAsset<TextAsset>("sWord");
        Assert.Equal(("steel", "Sword"), (sword!.Text, sword.Name));
        Assert.Same(sword, archive.LoadAsset("sword", typeof(StageObject)));
        Assert.Null(archive.LoadAsset<Texture2D>("sword"));
        var all = archive.LoadAllAssetsAsync();
        StepUntil(() => all.IsDone);
        Assert.Equal(2, all.Result.Length);

        // With false the objects already handed out stay usable, and opening the file again makes
        // new ones.
        archive.Unload(false);
        Assert.Equal("steel", sword.Text);
        archive = AssetArchive.LoadFromFile(file)!;
        TextAsset again = archive.LoadAsset<TextAsset>("sword")!;
        Assert.NotSame(sword, again);
        archive.Unload(true);
        // Both variables still hold references; StageObject's own comparison makes a destroyed
        // object equal to null.
        Assert.True(again == null && archive == null);
    }

    [Fact]
    public void References_find_the_archives_that_are_open_and_then_ask_for_an_atlas()
    {
        string root = Path.Combine(Folder, "game");
        WholeFile.Write(root + "/source/icons/gem.png", new Texture2D(2, 2).EncodeToPng());
        // The two sources come out as the bundles hero and gem, so the icon lies in a different
        // archive from the template that refers to it.
        Assert.Empty(
            ContentTests.PackInto(
                root,
                ("pack.json", """{ "archives": {} }"""),
                ("Hero.template.json", """{ "Everything": { "Icon": "icons/gem" } }""")
            )
        );
        AssetArchive Open(string name) => AssetArchive.LoadFromFile($"{root}/out/files/AssetArchives/{name}.bundle")!;
        // Loads hero afresh on each call, so the icon is looked up among the archives open at that
        // moment.
        Sprite? Icon() => Open("hero").LoadAsset<Everything>("hero")!.Icon;

        Assert.Null(Icon());
        AssetArchive pictures = Open("gem");
        Sprite gem = Icon()!;
        Assert.Equal([gem.Texture, gem], pictures.LoadAssetWithParts("GEM"));
        StageObject.DestroyNow(pictures);
        // The tag asked for is the folder of the reference icons/gem; another tag would get an
        // empty atlas and fail the assertion below.
        SpriteAtlas.Requested += (tag, answer) => answer(new() { Sprites = tag == "icons" ? [gem] : [] });
        Assert.Same(gem, Icon());
        Assert.DoesNotContain(AssetArchive.GetAllLoaded(), archive => archive == null);
    }

    [Fact]
    public void Of_several_archives_with_an_asset_the_one_opened_first_answers()
    {
        string game = Path.Combine(Folder, "game");
        foreach (int size in new[] { 1, 2, 3 })
        {
            WholeFile.Write($"{game}/source/gem.png", new Texture2D(size, size).EncodeToPng());
            Assert.Empty(
                ContentTests.PackInto(
                    game,
                    ("pack.json", """{ "archives": {} }"""),
                    ("Hero.template.json", """{ "Everything": { "Icon": "gem" } }""")
                )
            );
            // The next round packs over gem.bundle, so each version is set aside under its size,
            // which later tells by the icon's width which archive answered.
            File.Copy($"{game}/out/files/AssetArchives/gem.bundle", $"{Folder}/{size}");
        }
        AssetArchive Open(int size) => AssetArchive.LoadFromFile($"{Folder}/{size}")!;
        int SizeOfIcon()
        {
            AssetArchive hero = AssetArchive.LoadFromFile($"{game}/out/files/AssetArchives/hero.bundle")!;
            Sprite icon = hero.LoadAsset<Everything>("hero")!.Icon!;
            hero.Unload(false);
            return icon.Texture!.Width;
        }

        // Opened in the order 2, 1, 3. Closing 2 lets 1 answer; reopening 2 puts it last, so 1
        // still answers, and once 1 is closed, 3 comes before the reopened 2.
        AssetArchive[] archives = [Open(2), Open(1), Open(3)];
        Assert.Equal(2, SizeOfIcon());
        archives[0].Unload(false);
        Assert.Equal(1, SizeOfIcon());
        Open(2);
        Assert.Equal(1, SizeOfIcon());
        archives[1].Unload(false);
        Assert.Equal(3, SizeOfIcon());
    }

    [Fact]
    public void Unused_assets_go_and_used_ones_stay_the_same()
    {
        AssetArchive archive = AssetArchive.LoadFromMemory(Archive(null, ("used", "a"), ("unused", "b")))!;
        TextAsset used = archive.LoadAsset<TextAsset>("used")!;
        var unused = LoadWeakly(archive);
        AsyncOperation freeing = PackagedResources.UnloadUnusedAssets();
        StepUntil(() => freeing.IsDone);
        Assert.False(unused.TryGetTarget(out _));
        // This use also keeps the variable alive past the collection; without it the asset could
        // count as unused.
        Assert.Same(used, archive.LoadAsset<TextAsset>("used"));
        Assert.Equal("b", archive.LoadAsset<TextAsset>("unused")!.Text);
    }

    [Fact]
    public void A_scene_change_releases_unused_assets_soon()
    {
        AssetArchive archive = AssetArchive.LoadFromMemory(Archive(null, ("unused", "b")))!;
        var unused = LoadWeakly(archive);
        Host.Scenes.Sources.Add(name => Host.Loads.Start(() => name, _ => Array.Empty<SceneObject>()));
        Scenes.SceneManager.LoadScene("next");
        // Nothing here asks for a release, so it has to come from the scene change within these
        // frames.
        Frames(55);
        Assert.False(unused.TryGetTarget(out _));
    }

    /// <summary>
    /// Inlining could leave a strong reference in the caller's frame and keep the asset alive; only
    /// the weak one may leave this method.
    /// </summary>
    [System.Runtime.CompilerServices.MethodImpl(System.Runtime.CompilerServices.MethodImplOptions.NoInlining)]
    private static WeakReference<StageObject> LoadWeakly(AssetArchive archive) =>
        new(archive.LoadAsset<TextAsset>("unused")!);

    [Fact]
    public void An_archive_that_does_not_open_is_none_and_a_line_in_the_log()
    {
        // These bytes fail to open three times, giving the three errors counted below: before this
        // test sets a key, with a wrong key, and with the wrong key asynchronously.
        byte[] good = Archive(Key, ("a", "text"));
        Assert.Null(AssetArchive.LoadFromMemory(good));
        AssetArchive.SetKey("another key 16 !");
        Assert.Null(AssetArchive.LoadFromMemory(good));
        Assert.Null(AssetArchive.LoadFromMemoryAsync(good).Result);
        Assert.Null(AssetArchive.LoadFromFile(Path.Combine(Folder, "missing.bundle")));
        Assert.Equal(3, Log.Count(line => line.Kind == LogKind.Error)); // none for the file that is merely absent
        Assert.DoesNotContain(Log, line => line.Text.Contains("another key 16 !"));
    }

    [Fact]
    public void Damage_never_gives_wrong_bytes_and_never_takes_much_memory()
    {
        byte[] key = PackFile.KeyOf(Key);
        byte[] good = Archive(Key, ("a", "first text"), ("b", new string('b', 5000)), ("c", "third"));
        List<byte[]> right = ReadAll(good, key);
        // The fixed seed repeats the same damage on each run, so a failure can be reproduced.
        Random random = new(7);
        for (int i = 0; i < 5000; i++)
        {
            byte[] bad = (byte[])good.Clone();
            switch (i % 4)
            {
                case 0:
                    Array.Resize(ref bad, random.Next(bad.Length));
                    break;
                case 1:
                    // The XOR value starts at 1, because 0 would leave the archive sound and no
                    // exception would come.
                    bad[random.Next(bad.Length)] ^= (byte)random.Next(1, 256);
                    break;
                case 2:
                    // The factor copies one number into both 32-bit halves: 0x100000 becomes
                    // 0x00100000_00100000, filling the lengths at offsets 16 and 20 alike.
                    BitConverter.TryWriteBytes(bad.AsSpan(16), random.Next(1 << 20, 1 << 28) * 0x1_0000_0001L);
                    break; // both lengths are wrong in the same way
                default:
                    BitConverter.TryWriteBytes(
                        bad.AsSpan(16 + random.Next(2) * 4),
                        random.Next(2) == 0 ? int.MaxValue : random.Next(int.MinValue, int.MaxValue)
                    );
                    break;
            }
            long before = GC.GetAllocatedBytesForCurrentThread();
            // Wrong bytes would raise xunit's own exception and right ones none, so either outcome
            // fails: the damage itself must be reported. The limit below shows that a false length
            // does not become the size of a buffer.
            var error = Assert.Throws<InvalidDataException>(() => Assert.Equal(right, ReadAll(bad, key)));
            Assert.True(GC.GetAllocatedBytesForCurrentThread() - before < 1_000_000, error.Message);
        }
    }

    /// <summary>
    /// Reads the contents of each entry as well, so damage outside the directory surfaces too; the
    /// list is filled before the pack is disposed.
    /// </summary>
    private static List<byte[]> ReadAll(byte[] archive, byte[] key)
    {
        using PackFile pack = PackFile.Open(archive, key);
        return [.. pack.Entries.Select(pack.Read)];
    }
}
