/*
 * Drives a SceneDivider over a generated map and checks which chunk scenes are loaded, hidden or
 * released as the hero moves. The constructor builds the archives from Sources, instantiates the
 * map, makes the hero the followed node and runs a few frames. Tests then move the hero with GoTo
 * and compare LoadedIds, read from the scene manager, with Around, the neighbourhood computed from
 * the ids alone. Others call the divider's additive loading directly with the small scene "Cave".
 * Counts of open files, archives and live objects, taken before and after, show whether what was
 * loaded has been given back.
 */
using Stage;
using Stage.Scenes;
using VQ.Manager;
using VQScene.Divider;

namespace Client.Tests;

/// <summary>A map of 8 by 8 chunks of 64 units, in which each chunk wants itself and its neighbours.</summary>
public sealed class StreamingTests : ArchiveTest
{
    private const int Side = 8;

    /// <summary>The one chunk with many mesh filters, in the corner opposite to chunk 0.</summary>
    private const int Crowded = 63;

    private readonly SceneNode hero;
    private readonly SceneDivider divider;

    public StreamingTests()
        : base([.. Sources()])
    {
        divider = StageObject.Instantiate(Resources.LoadAsset<SceneObject>("Map")!).GetComponent<SceneDivider>()!;
        hero = new SceneObject("Hero").Node;
        SceneDivider.EnableSceneDivider(hero);
        Frames(5); // Archives that only the start needed are closed now.
    }

    private static IEnumerable<int> Ids => Enumerable.Range(0, Side * Side);

    /// <summary>
    /// Compares rows and columns separately, so 7 and 8 are not neighbours although their ids are
    /// adjacent. Corner 0 gives 0, 1, 8, 9. The ids come in ascending order, as in LoadedIds, and
    /// the comparisons rely on that.
    /// </summary>
    private static int[] Around(int id) =>
        [.. Ids.Where(other => Math.Abs(other / Side - id / Side) <= 1 && Math.Abs(other % Side - id % Side) <= 1)];

    private static IEnumerable<(string, string)> Sources()
    {
        yield return ("pack.json", """{ "archives": {} }""");
        yield return ("Cave.scene.json", """{ "objects": [{ "name": "Bat" }] }""");
        yield return ("Rock.asset.json", """{ "class": "Mesh", "Shapes": [{ "Shape": "Box" }] }""");
        yield return ("Combined Mesh 63.asset.json", """{ "class": "Mesh", "Shapes": [{ "Shape": "Box" }] }""");
        // m_PostionInfo holds the lowest and highest x, then the lowest and highest z. The row
        // sets x and the column sets z: chunk 17 covers x 128 to 192 and z 64 to 128.
        IEnumerable<string> chunks = Ids.Select(id =>
            $$"""
                { "m_ChunkName": "c{{id}}", "m_ChunkIndex": {{id}}, "m_UpdateArray": [{{string.Join(',', Around(id))}}],
                  "m_PostionInfo": [{{id / Side * 64}}, {{id / Side * 64 + 64}}, {{id % Side * 64}}, {{id % Side * 64
                    + 64}}] }
                """
        );
        yield return ("Map.template.json", $$"""{ "SceneDivider": { "m_Chunks": [{{string.Join(',', chunks)}}] } }""");
        // Ordinary chunks get 0, 1 or 2 rocks, so chunks without a single mesh filter are covered
        // too.
        foreach (int id in Ids)
            yield return ($"c{id}.scene.json", ChunkScene(id, id == Crowded ? 40 : id % 3));
    }

    /// <summary>
    /// Rock 29 alone uses the mesh "Combined Mesh 63", and only the crowded chunk has enough rocks
    /// to reach it. The controller refers to the rocks by "#r" and their number, which must match
    /// the names of the children.
    /// </summary>
    private static string ChunkScene(int id, int filters)
    {
        IEnumerable<int> rocks = Enumerable.Range(0, filters);
        IEnumerable<string> children = rocks.Select(i =>
            $$"""{ "name": "r{{i}}", "MeshFilter": { "SharedMesh": "{{(i == 29 ? "Combined Mesh 63" : "Rock")}}" }, "MeshRenderer": {} }"""
        );
        return $$"""
            { "objects": [{ "name": "c{{id}}", "children": [{{string.Join(',', children)}}],
              "SceneCombinedMeshController": { "m_MeshFilters": [{{string.Join(
                ',',
                rocks.Select(i => $"\"#r{i}\"")
            )}}] } }] }
            """;
    }

    private int[] LoadedIds => [.. Ids.Where(id => SceneManager.GetSceneByName($"c{id}").IsLoaded)];

    private Chunk ChunkOf(int id) => divider.m_Chunks[id]!;

    /// <summary>
    /// Puts the hero in the middle of a chunk, well away from the borders: 9 gives (96, 0, 96).
    /// With 0 frames it only moves the hero, and the divider has not reacted yet.
    /// </summary>
    private void GoTo(int id, int frames)
    {
        hero.Position = new(id / Side * 64 + 32, 0, id % Side * 64 + 32);
        Frames(frames);
    }

    /// <summary>
    /// Collects garbage before counting, so that the number does not depend on when the runtime
    /// last did so.
    /// </summary>
    private static int LiveObjects()
    {
        GC.Collect();
        return ObjectTable.OfType<StageObject>().Count;
    }

    [Theory]
    [InlineData(1, 0f)]
    [InlineData(2, 0.1f)]
    public void A_random_run_keeps_the_ground_and_leaves_nothing_behind(int seed, float delay)
    {
        const int damaged = 27;
        // Cuts the archive to 40 bytes, so this chunk cannot be loaded. It is no neighbour of
        // chunk 9, where the counts are taken at the start and at the end.
        File.WriteAllBytes(Packaged($"c{damaged}.stage"), File.ReadAllBytes(Packaged($"c{damaged}.stage"))[..40]);
        divider.m_DelayReleaseChunk = delay;
        GoTo(9, 50);
        var atStart = (Counts().Archives, OpenFiles, Objects: LiveObjects());

        // The fixed seed makes the run repeatable, so a failure comes back with the same moves.
        Random random = new(seed);
        Vector3 step = Vector3.Zero;
        for (int frame = 1; frame <= 4000; frame++)
        {
            // Of 100 draws, 4 teleport the hero, 21 reverse the step, 10 choose a new step of up
            // to 50 units along x and z, and 65 keep going.
            int choice = random.Next(100);
            if (choice < 4)
                hero.Position = new(random.Next(512), 0, random.Next(512));
            else if (choice < 25)
                step = -step;
            else if (choice < 35)
                step = new(random.Next(-50, 51), 0, random.Next(-50, 51));
            // Keeps the hero on the map: the box is centred on 256 with a size of 512, so x and z
            // stay within 0 to 512.
            hero.Position = new Bounds(Vector3.One * 256, Vector3.One * 512).ClosestPoint(hero.Position + step);

            // Taken after the move and before the step: a chunk that is loaded under the hero's
            // new position must survive the step that reacts to the move.
            Chunk underfoot = ChunkOf(divider.GetCurChunkID(hero.Position));
            bool wasLoaded = underfoot.m_State == ChunkState.Loaded;
            Host.Step();
            if (wasLoaded)
                Assert.Equal(ChunkState.Loaded, underfoot.m_State);
            if (frame % 50 > 0)
                continue;

            // Every 50th frame the hero rests in the middle of its chunk long enough for loads and
            // delayed releases to finish; only then is the set of loaded chunks well defined.
            int rest = underfoot.m_ChunkIndex;
            GoTo(rest, 50);
            Assert.Equal(Around(rest).Except([damaged]), LoadedIds);
            Assert.All(LoadedIds, id => Assert.True(ChunkOf(id).m_Root!.ActiveSelf));
        }

        // Back to the place of the first count, since the loaded chunks themselves hold archives
        // and objects.
        GoTo(9, 50);
        Assert.Equal(atStart.Archives, Counts().Archives);
        Assert.Equal((atStart.OpenFiles, atStart.Objects), (OpenFiles, LiveObjects()));
        Assert.Contains(Log, line => line.Text == $"场景块失败：c{damaged}");
        Assert.DoesNotContain(Log, line => line.Text.Contains("Finish:"));
    }

    /// <summary>The sweep meets the chunks in every state, both when they leave and when they enter again.</summary>
    [Fact]
    public void Turning_back_at_any_moment_ends_with_the_wanted_chunks()
    {
        GoTo(0, 20);
        for (int there = 1; there < 8; there++)
        for (int back = 1; back < 8; back++)
        {
            // The neighbourhoods of 0 and 36 share no chunk, so each turn asks for a full
            // exchange, and the next turn interrupts it after 1 to 7 frames.
            GoTo(36, there);
            GoTo(0, back);
            GoTo(36, 1);
            // Alternates the resting place: 1 + 1 is even and ends at 0, 1 + 2 is odd and ends at
            // 36. So the last turn is sometimes confirmed and sometimes reversed.
            int rest = (there + back) % 2 * 36;
            GoTo(rest, 20);
            Assert.Equal(Around(rest), LoadedIds);
            GoTo(0, 20);
        }
    }

    /// <summary>
    /// Positions off the map count as the nearest chunk: (9000, -1) falls to the last row and first
    /// column, which is chunk 56.
    /// </summary>
    [Theory]
    [InlineData(0, 0, new int[0])] // The origin is not a move.
    [InlineData(-500, 1, new[] { 0, 1, 8, 9 })]
    [InlineData(9000, -1, new[] { 48, 49, 56, 57 })]
    public void The_first_position_chooses_the_chunks(float x, float z, int[] expected)
    {
        hero.Position = new(x, 0, z);
        Frames(10);
        Assert.Equal(expected, LoadedIds);
    }

    /// <summary>
    /// Chunk 0 ends at x = 64 and is kept up to and including 68. Beyond that chunk 8 takes over,
    /// whose neighbourhood at the map's edge has 6 chunks instead of 4.
    /// </summary>
    [Theory]
    [InlineData(68f, 4)]
    [InlineData(68.1f, 6)]
    public void A_chunk_is_left_only_beyond_its_margin(float x, int loaded)
    {
        GoTo(0, 10);
        hero.Position = new(x, 0, 32);
        Frames(10);
        Assert.Equal(loaded, LoadedIds.Length);
    }

    /// <summary>
    /// Going from 9 to 17 adds 24, 25 and 26, which arrive in separate frames. Going to 36 shares
    /// no chunk with the old neighbourhood, and its nine arrive in one frame.
    /// </summary>
    [Theory]
    [InlineData(17, 1)]
    [InlineData(36, 9)]
    public void Chunks_come_one_a_frame_at_a_border_and_all_at_once_after_a_teleport(int next, int mostInAFrame)
    {
        GoTo(9, 50);
        List<int> frames = [];
        // Subscribed once the hero has settled at 9, so only the loads of the second move are
        // counted.
        SceneManager.SceneLoaded += (_, _) => frames.Add(Time.FrameCount);
        GoTo(next, 15);
        Assert.Equal(Around(next), LoadedIds);
        Assert.Equal(mostInAFrame, frames.CountBy(frame => frame).Max(count => count.Value));
    }

    [Fact]
    public void A_left_chunk_is_hidden_for_the_delay_and_then_released()
    {
        divider.m_DelayReleaseChunk = 1f;
        GoTo(0, 10);
        SceneObject root = ChunkOf(0).m_Root!;
        // 45 frames fall short of the delay: the chunk is hidden, but its root still exists.
        GoTo(36, 45);
        Assert.False(root.ActiveSelf);
        // Coming back stays longer than the rest of the delay, so a release that was not cancelled
        // would destroy the root here. The next absence starts the delay anew: 45 frames are again
        // too few, 55 are enough.
        GoTo(0, 60);
        Assert.True(root != null && root.ActiveSelf);
        GoTo(36, 45);
        Assert.True(root != null);
        Frames(10);
        // The variable still holds the reference; comparing a destroyed object with null yields
        // true.
        Assert.True(root == null);
    }

    [Fact]
    public void A_hidden_chunk_collects_its_combined_meshes_before_it_goes()
    {
        GoTo(Crowded, 6);
        MeshFilter?[] filters = ChunkOf(Crowded).m_MeshController!.m_MeshFilters;
        (Mesh plain, Mesh combined) = (filters[0]!.SharedMesh!, filters[29]!.SharedMesh!);
        SceneDivider.DisplayScene(false);
        Assert.False(filters[39]!.GetComponent<Renderer>()!.Enabled);

        // With 40 mesh filters to go through, the chunk is still loaded after 20 frames and gone
        // after 32.
        GoTo(0, 20);
        Assert.Contains(Crowded, LoadedIds);
        Frames(12);
        Assert.DoesNotContain(Crowded, LoadedIds);
        // The combined mesh is destroyed with its chunk, while the plain one, which other chunks
        // use too, lives on.
        Assert.True(combined == null && plain != null);
    }

    [Fact]
    public void A_synchronously_opened_scene_is_added_and_gives_its_archive_back()
    {
        int files = OpenFiles;
        divider.LoadAdditiveScene("Cave", () => { });
        Frames(5);
        Assert.True(SceneObject.Find("Bat") != null);
        divider.ReleaseAdditiveScene("Cave", () => { });
        Frames(10);
        Assert.Equal(files, OpenFiles);
    }

    [Fact]
    public void Overlapping_requests_for_one_scene_wait_for_each_other()
    {
        List<int> bats = [];
        // Runs inside the callbacks and notes how many bats exist at that moment, so the list
        // shows both the order and the state at each completion.
        void Count() => bats.Add(StageObject.FindAll<SceneNode>().Count(node => node.Name == "Bat"));
        int files = OpenFiles;

        divider.ReleaseAdditiveScene("Cave", Count);
        divider.LoadAdditiveSceneAsync("Cave", Count);
        divider.LoadAdditiveSceneAsync("Cave", Count);
        Frames(10);
        Assert.True(divider.AdditiveSceneHasLoaded("Cave"));
        divider.ReleaseAdditiveScene("Cave", Count);
        divider.ReleaseAdditiveScene("Cave", Count);
        divider.LoadAdditiveSceneAsync("Cave", Count);
        Frames(10);
        divider.ReleaseAdditiveScene("Cave", Count);
        Frames(10);

        // Releasing what is not loaded gives 0, two loads give a single bat, two releases both
        // report 0, and the load requested behind them still takes effect before the final
        // release.
        Assert.Equal([0, 1, 1, 0, 0, 1, 0], bats);
        Assert.Equal(files, OpenFiles);
    }

    [Fact]
    public void A_scene_that_could_not_be_read_does_not_count_as_loaded()
    {
        byte[] whole = File.ReadAllBytes(Packaged("cave.stage"));
        int files = OpenFiles;
        int calls = 0;
        File.WriteAllBytes(Packaged("cave.stage"), whole[..40]);
        divider.LoadAdditiveSceneAsync("Cave", () => calls++);
        Frames(10);
        // The callback runs even though the load failed, so a caller has to ask
        // AdditiveSceneHasLoaded; the failed attempt leaves no file open and does not stop a later
        // one.
        Assert.Equal((1, false, files), (calls, divider.AdditiveSceneHasLoaded("Cave"), OpenFiles));

        File.WriteAllBytes(Packaged("cave.stage"), whole);
        divider.LoadAdditiveSceneAsync("Cave", () => calls++);
        Frames(10);
        Assert.Equal((2, true), (calls, divider.AdditiveSceneHasLoaded("Cave")));
    }

    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    [InlineData(3)]
    [InlineData(10)]
    public void Leaving_the_map_at_any_moment_releases_its_chunks_and_archives(int frames)
    {
        // Loaded ahead of the count, so that files it may keep open are part of the baseline.
        Resources.LoadScene("Cave", null);
        int files = OpenFiles;
        // For the case 1 this runs no frame: the map is left before the divider has seen the move.
        GoTo(9, frames - 1);
        List<string> arrivals = [];
        SceneManager.SceneLoaded += (scene, _) => arrivals.Add(scene.Name);
        SceneManager.LoadScene("Cave");
        Frames(10);
        Assert.Empty(LoadedIds);
        // Chunks already under way may still arrive, but none after the new scene.
        Assert.Equal("Cave", arrivals[^1]);
        Assert.Equal(files, OpenFiles);
        Assert.True(SceneDivider.m_TargetTrans == null);
    }

    [Fact]
    public void Without_archives_chunks_come_from_the_packaged_scenes()
    {
        VQ_ResourceManager.EnableUseBundle = false;
        // Answers any scene name with an empty scene and comes first in the list, so chunks load
        // without touching an archive and the number of open files stays the same.
        Host.Scenes.Sources.Insert(0, name => Host.Loads.Start(() => name, _ => Array.Empty<SceneObject>()));
        int files = OpenFiles;
        GoTo(0, 10);
        GoTo(36, 10);
        Assert.Equal(Around(36), LoadedIds);
        Assert.Equal(files, OpenFiles);
    }
}
