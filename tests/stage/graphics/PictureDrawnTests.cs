/*
 * Checks whole paths of the renderer by the pixels they produce: sprites, shaders, cross-fades,
 * debug drawing, immediate controls and canvases, and at the end the number of GPU objects. The
 * tests build a scene, draw it through Shot or Frames and compare pixels whose positions follow
 * from a scale of ten pixels per unit around (160, 90). Canvas rectangles are given directly in
 * pixels from the lower left, while immediate controls count from the top. Where a fade or a cache
 * is involved, the order of draws and changes is part of the test, since drawing moves the state
 * on.
 */
using Stage;
using Stage.Graphics;

namespace Stage.Tests;

public sealed class PictureDrawnTests : FlatSceneTest
{
    [Fact]
    public void A_sprite_shows_upright_where_it_stands_in_its_own_colours()
    {
        AddCamera(new(0.2f, 0.4f, 0.6f));
        Texture2D texture = new(2, 2, mipmaps: false) { FilterMode = FilterMode.Point };
        // Rows run from the bottom up, so red and green are the lower row.
        texture.SetPixels32([new(255, 0, 0, 255), new(0, 255, 0, 255), new(0, 0, 255, 255), new(128, 128, 128, 255)]);
        texture.Apply();
        SpriteRenderer sprite = new SceneObject("Sprite").AddComponent<SpriteRenderer>();
        // At half a pixel per unit the two pixels span 4 units, or 40 pixels of the picture.
        // Around column 240 each texel covers 20 pixels, and the samples below hit their centres.
        sprite.Sprite = Sprite.Create(texture, new(0, 0, 2, 2), new(0.5f, 0.5f), 0.5f);
        sprite.Node.Position = new(8, 0, 0);

        Texture2D shot = Shot();

        AssertNear(new(51, 102, 153, 255), shot.GetPixel(20, 20));
        AssertNear(new(255, 0, 0, 255), shot.GetPixel(230, 80)); // lower left
        AssertNear(new(0, 255, 0, 255), shot.GetPixel(250, 80));
        AssertNear(new(0, 0, 255, 255), shot.GetPixel(230, 100)); // upper left
        AssertNear(new(128, 128, 128, 255), shot.GetPixel(250, 100));
    }

    [Fact]
    public void A_picture_that_is_drawn_small_keeps_its_light()
    {
        AddCamera(Color.Black);
        Texture2D texture = new(64, 32);
        texture.SetPixels32([
            .. Enumerable
                .Range(0, 64 * 32)
                .Select(i => (i + i / 64) % 2 == 0 ? new Color32(255, 0, 200, 255) : new Color32(0, 0, 200, 255)),
        ]);
        texture.Apply();
        // 0.8 units are 8 pixels for 64 texels, so each pixel has to average many of them.
        AddQuad(Unlit(Color.White, texture), Vector3.Zero, 0.8f);

        // Half of the texels have full red, and the average of the light is 0.5, which is 188 in
        // sRGB; averaging the bytes would give 128. Blue is 200 everywhere and must not move.
        AssertNear(new(188, 0, 200, 255), Shot().GetPixel(160, 90)); // half the light, which is more than half of 255
    }

    [Fact]
    public void A_broken_shader_shows_a_stand_in_and_one_line_that_names_its_place()
    {
        AddCamera(Color.Black);
        SceneMaterial broken = new(
            new Shader(
                "#pragma shader \"Test/Broken\"\n#include \"stage.glsl\"\n#ifdef VERTEX\nvoid main() { gl_Position = ToClip(vertexPosition); }\n#else\nout vec4 c; void main() { c = nothing; }\n#endif\n",
                "broken-test.glsl"
            )
        );
        // The fragment part uses an undeclared name, so the shader cannot compile.
        Assert.False(broken.Shader.IsSupported);
        AddQuad(broken, Vector3.Zero, 6);

        Frames(2);

        AssertNear(new(255, 0, 255, 255), Shot().GetPixel(160, 90));
        // Several frames have drawn the broken material by now, but the error may be logged only
        // once.
        var error = Assert.Single(Log, line => line.Kind == LogKind.Error);
        Assert.Contains("Test/Broken", error.Text);
        // The undeclared name is on the sixth line of the text above. Lines brought in by the
        // include must not shift that number.
        Assert.Contains("broken-test.glsl:6", error.Text);
    }

    [Fact]
    public void Every_shader_of_the_boot_content_compiles_with_each_of_its_keywords()
    {
        // Includes in subfolders are not embedded in the program, so they have to be found in the content.
        Directory.CreateSymbolicLink(
            Path.Combine(Host.Options.Content, "shaders"),
            Repository.File("content/boot/shaders")
        );
        Mesh quad = Mesh.Quad();
        CommandBuffer commands = CommandBuffer.Create("all");
        commands.SetRenderTarget(new RenderTexture(8, 8));
        int drawn = 0;
        foreach (
            string file in Directory.EnumerateFiles(
                Repository.File("content/boot/shaders"),
                "*.glsl",
                SearchOption.AllDirectories
            )
        )
        {
            string code = File.ReadAllText(file);
            // Files without this line are only there to be included and cannot stand alone.
            if (!code.Contains("#pragma shader"))
                continue;
            Shader shader = new(code, Path.GetFileName(file));
            string[] keywords =
            [
                .. code.Split('\n')
                    .Where(l => l.StartsWith("#pragma keywords", StringComparison.Ordinal))
                    .SelectMany(l => l.Split(' ')[2..]),
            ];
            // The empty keyword adds a draw without any. A shader with 3 keywords and 2 passes is
            // drawn (3 + 1) * 2 = 8 times; keywords are tried one at a time, not in combination.
            foreach (string keyword in keywords.Append(""))
                for (int pass = 0; pass < shader.PassCount; pass++, drawn++)
                    commands.DrawMesh(quad, Matrix4x4.Identity, new(shader) { Keywords = [keyword.Trim()] }, 0, pass);
        }
        // The draws are only recorded above and run here, so errors are looked for afterwards.
        Host.Graphics.Execute(commands);
        // Guards against a search that finds no files or passes, which would otherwise succeed
        // without testing anything.
        Assert.InRange(drawn, 30, 1000);
        string faults = string.Join("\n", Log.Where(line => line.Kind == LogKind.Error).Select(line => line.Text));
        Assert.True(faults.Length == 0, faults);
    }

    [Fact]
    public void Two_models_that_fade_into_each_other_leave_no_gap()
    {
        AddCamera(Color.Green);
        // Opposite signs select opposite parts of the pixel pattern: red takes about 0.4 of the
        // pixels and blue the rest. Any pixel that both leave out shows the green background.
        foreach (var (color, fade) in ((Color, float)[])[(Color.Red, 0.4f), (Color.Blue, -0.4f)])
        {
            SceneMaterial material = new(Shader.Find("Stage/Lit")!)
            {
                Color = Color.Black,
                Keywords = ["LOD_FADE_CROSSFADE", "_EMISSION_NEW"],
            };
            material.SetColor("_EmissionColor", color);
            material.SetVector("_CrossFade", new(fade, 1, 0, 0));
            AddQuad(material, Vector3.Zero, 6);
        }
        Color[] pixels = Shot().GetPixels(150, 80, 16, 16);
        Assert.All(pixels, c => Assert.True(c.G < 0.5f));
        // 0.4 is closest to 6 of 16 steps, so about 96 of the 256 pixels should be red.
        Assert.Equal(16 * 16 * 6 / 16, pixels.Count(c => c.R > 0.5f), 20f);
    }

    [Fact]
    public void Levels_of_detail_fade_into_each_other_without_a_gap()
    {
        QualitySettings.LodFadeTime = 0.5f;
        Camera camera = AddCamera(Color.Green);
        MeshRenderer[] models =
        [
            .. ((Color[])[Color.Red, Color.Blue]).Select(color =>
            {
                SceneMaterial material = new(Shader.Find("Stage/Lit")!)
                {
                    Color = Color.Black,
                    Keywords = ["_EMISSION_NEW"],
                };
                material.SetColor("_EmissionColor", color);
                return AddQuad(material, Vector3.Zero, 6);
            }),
        ];
        LodGroup group = models[0].Owner.AddComponent<LodGroup>();
        group.Size = 6;
        // The model is 6 of the 18 units that the picture is high, about 0.33, which is above 0.3
        // and selects red. A bias of 0.5 halves that to 0.17 and selects blue.
        group.Levels = [new() { ScreenHeight = 0.3f, Renderers = [models[0]] }, new() { Renderers = [models[1]] }];
        // Counts red pixels in a square of 256 and also requires that no green shows through. Each
        // call draws, so it moves a running fade on.
        int Reds()
        {
            Color[] pixels = Shot().GetPixels(150, 80, 16, 16);
            Assert.All(pixels, c => Assert.True(c.G < 0.5f));
            return pixels.Count(c => c.R > 0.5f);
        }

        Assert.Equal(256, Reds());
        QualitySettings.LodBias = 0.5f;
        // The count is ignored; the draw lets the group see the new bias and begin to fade.
        Reds();
        // One frame less, because the next count draws one itself. That makes about 0.25 of 0.5
        // seconds, so near 128 pixels should be red.
        Frames((int)(0.25f / Time.Delta) - 1);
        Assert.InRange(Reds(), 96, 160);
        Frames((int)(0.3f / Time.Delta));
        Assert.Equal(0, Reds());

        Time.Scale = 0; // a camera can move while the game is paused
        QualitySettings.LodBias = 1;
        Reds();
        // Scaled time stands still now, so the frames are counted by unscaled time, which the fade
        // has to follow.
        Frames((int)(0.25f / Time.UnscaledDelta));
        Assert.InRange(Reds(), 96, 192);
        QualitySettings.LodBias = 0.5f; // half way back, which goes on from there
        Assert.InRange(Reds(), 96, 192);
        // Without a fade time the next draw has to switch completely, even in the middle of a
        // fade.
        QualitySettings.LodFadeTime = 0;
        QualitySettings.LodBias = 1;
        Assert.Equal(256, Reds());
        AssertNoErrors();
    }

    /// <summary>Draws a debug line each frame, and a panel with a button.</summary>
    private sealed class Panel : ScriptComponent
    {
        public int Clicks;
        public float Level = 0.5f;

        protected override void EachGizmoPass()
        {
            Gizmos.Color = Color.Blue;
            Gizmos.DrawLine(new(-20, -5, 0), new(20, -5, 0));
        }

        protected override void EachGuiPass()
        {
            Gui.Color = Color.Red;
            // The pass can run several times per frame, but the button may report a click in only
            // one of them.
            if (Gui.Button(new(10, 10, 60, 20), ""))
                Clicks++;
            Gui.Color = Color.White;
            // The slider keeps no value of its own, so its result has to be stored and passed in
            // again.
            Level = Gui.HorizontalSlider(new(100, 10, 114, 20), Level, 0, 1);
        }
    }

    [Fact]
    public void Lines_debug_drawing_and_immediate_controls_show_and_answer()
    {
        AddCamera(Color.Black);
        LineRenderer line = new SceneObject("Line").AddComponent<LineRenderer>();
        line.Positions = [new(-10, 0, 0), new(10, 0, 0)];
        line.StartWidth = 2;
        line.EndWidth = 2;
        line.ColorGradient = new(Color.Green, Color.Green);
        Panel panel = new SceneObject("Panel").AddComponent<Panel>();

        Texture2D shot = Shot();
        AssertNear(new(0, 255, 0, 255), shot.GetPixel(160, 95));
        AssertNear(new(0, 0, 0, 255), shot.GetPixel(160, 40));
        // The button's middle is 20 pixels below the top, and the picture counts rows from the
        // bottom, hence 180 - 20.
        Assert.True(shot.GetPixel(30, 180 - 20) is { R: > 0.1f, G: 0 });

        (Gizmos.Enabled, QualitySettings.AntiAliasing) = (true, 1);
        // The debug line at y = -5 is on row 40, which was black as long as gizmos were off.
        AssertNear(new(0, 0, 255, 255), Shot().GetPixel(160, 40));

        // Press and release are fed in separate steps, first on the button and then on the slider,
        // because a click needs both.
        foreach (var (x, down) in ((int, bool)[])[(30, true), (30, false), (200, true), (200, false)])
        {
            Host.Input.FeedMousePosition(new(x, 160));
            Host.Input.FeedMouseButton(0, down);
            Host.Step();
        }
        // The slider's bare rectangle would give 100 / 114 = 0.88 at column 200. The expected 0.93
        // is (200 - 107) / 100, a range that is 7 pixels shorter at each end.
        Assert.Equal((1, 0.93f), (panel.Clicks, MathF.Round(panel.Level, 2)));
    }

    [Fact]
    public void A_value_comes_from_the_renderers_block_then_the_material_then_from_the_globals()
    {
        AddCamera(Color.Black);
        // _Tone is turned to linear light before output, so the picture shows the bytes that were
        // set, and HALF halves them in sRGB: 255 becomes 128.
        Shader shader = new(
            "#pragma shader \"Test/Values\"\n#pragma keywords HALF\n#include \"stage.glsl\"\n#ifdef VERTEX\nvoid main() { gl_Position = ToClip(WorldPosition(vertexPosition)); }\n#else\nuniform vec4 _Tone; out vec4 c;\nvoid main() { c = vec4(ToLinear(_Tone.rgb), 1.0);\n#ifdef HALF\nc.rgb = ToLinear(ToGamma(c.rgb) * 0.5);\n#endif\n}\n#endif\n",
            "values-test.glsl"
        );
        SceneMaterial plain = new(shader);
        SceneMaterial own = new(shader);
        Shader.SetGlobalColor("_Tone", Color.Red);
        own.SetColor("_Tone", Color.Green);
        AddQuad(plain, new(-8, 0, 0), 6);
        AddQuad(own, Vector3.Zero, 6);
        // Shares its material with the second quad, so only the property block can make it blue.
        MeshRenderer third = AddQuad(own, new(8, 0, 0), 6);
        PropertyBlock block = new();
        block.SetColor("_Tone", Color.Blue);
        third.SetPropertyBlock(block);

        Texture2D shot = Shot();
        AssertNear(new(255, 0, 0, 255), shot.GetPixel(80, 90));
        AssertNear(new(0, 255, 0, 255), shot.GetPixel(160, 90));
        AssertNear(new(0, 0, 255, 255), shot.GetPixel(240, 90));

        own.EnableKeyword("HALF");
        // Only the first quad may turn white, as the second has a value of its own. Changing both
        // after a draw also shows that no earlier value is kept.
        Shader.SetGlobalColor("_Tone", Color.White);
        shot = Shot();
        AssertNear(new(255, 255, 255, 255), shot.GetPixel(80, 90));
        AssertNear(new(0, 128, 0, 255), shot.GetPixel(160, 90));
        // Enabled globally, the keyword reaches the first quad's material, which never enabled it
        // itself.
        Shader.EnableKeyword("HALF");
        AssertNear(new(128, 128, 128, 255), Shot().GetPixel(80, 90));
    }

    [Fact]
    public void Canvases_lie_over_the_scene_by_order_and_keep_inside_their_clip_and_mask()
    {
        AddCamera(Color.Blue);
        // Builds a canvas with one rectangle of two triangles in one batch, which carries the
        // material and the clip.
        static UiDrawing Canvas(int order, Color color, Rect area, Rect? clip = null, SceneMaterial? material = null)
        {
            UiVertex Corner(float x, float y) => new() { Position = new(x, y, 0), Color = color };
            UiDrawing drawing = new()
            {
                SortingOrder = order,
                Vertices =
                [
                    Corner(area.X, area.Y),
                    Corner(area.X, area.YMax),
                    Corner(area.XMax, area.YMax),
                    Corner(area.XMax, area.Y),
                ],
                VertexCount = 4,
                Indices = [0, 1, 2, 0, 2, 3],
                IndexCount = 6,
            };
            drawing.Batches.Add(new(0, 6, material, null, clip));
            return drawing;
        }
        Shader ui = Shader.Find("UI/Default")!;
        // Added before the white canvas although it belongs above it, so the sorting order has to
        // decide and not the order of adding. The clip keeps the left half, columns 100 to 150.
        Host.Graphics.Canvases.Add(Canvas(2, new(1, 0, 0, 0.5f), new(100, 50, 100, 100), clip: new(100, 50, 50, 100)));
        Host.Graphics.Canvases.Add(Canvas(1, Color.White, new(50, 50, 100, 100)));
        // Writes 1 into the stencil over columns 250 to 270 without touching any colour.
        Host.Graphics.Canvases.Add(
            Canvas(
                3,
                Color.White,
                new(250, 10, 20, 20),
                null,
                new(ui) { ColorMask = 0, Stencil = new(1, Comparison.Always, StencilAction.Replace) }
            )
        );
        // Covers columns 240 to 260 but is drawn only where the stencil is 1, which leaves 250 to
        // 260. It needs a higher order than the mask, which has to be written first.
        Host.Graphics.Canvases.Add(
            Canvas(4, Color.Green, new(240, 10, 20, 20), null, new(ui) { Stencil = new(1, Comparison.Equal) })
        );

        Texture2D shot = Shot();

        AssertNear(new(255, 255, 255, 255), shot.GetPixel(75, 100));
        AssertNear(new(255, 128, 128, 255), shot.GetPixel(125, 100)); // half red over white, blended in sRGB
        AssertNear(new(0, 0, 255, 255), shot.GetPixel(175, 100)); // clipped away
        AssertNear(new(0, 0, 255, 255), shot.GetPixel(245, 20)); // outside the mask
        AssertNear(new(0, 255, 0, 255), shot.GetPixel(255, 20));
        AssertNear(new(0, 0, 255, 255), shot.GetPixel(265, 20)); // the mask itself does not show
    }

    [Fact]
    public void Lower_texture_quality_blurs_the_scene_and_not_the_interface()
    {
        AddCamera(Color.Blue);
        Texture2D stripes = new(64, 64);
        // Four black texels alternate with four red ones. The width of 64 is a multiple of 8, so
        // the stripes stand upright.
        stripes.SetPixels32([
            .. Enumerable.Range(0, 64 * 64).Select(i => new Color32((byte)(i % 8 / 4 * 255), 0, 0, 255)),
        ]);
        stripes.Apply();
        UiVertex Corner(int x, int y) =>
            new()
            {
                Position = new(200 + x * 64, 58 + y * 64, 0),
                Color = Color.White,
                Uv0 = new(x, y, 0, 0),
            };
        UiDrawing canvas = new()
        {
            Vertices = [Corner(0, 0), Corner(0, 1), Corner(1, 1), Corner(1, 0)],
            VertexCount = 4,
            Indices = [0, 1, 2, 0, 2, 3],
            IndexCount = 6,
        };
        // Leaving out three levels turns 64 texels into 8, each the average of a whole pair of
        // stripes.
        QualitySettings.MasterTextureLimit = 3;
        AddQuad(Unlit(Color.White, stripes), new(-8, 0, 0), 6.4f);
        // The quad shows one texel per pixel, and at full quality column 82 would be texel 34,
        // which is black. Half the light is about 0.74 instead.
        Assert.True(Shot().GetPixel(82, 90).R is > 0.6f and < 0.8f);

        canvas.Batches.Add(new(0, 6, null, stripes));
        Host.Graphics.Canvases.Add(canvas);
        Texture2D shot = Shot();
        // The canvas starts at column 200 with one texel per pixel, so 201 and 202 are black and
        // 205 and 206 red, although it uses the same texture under the same limit.
        Assert.Equal([0, 0, 1, 1], new[] { 201, 202, 205, 206 }.Select(x => shot.GetPixel(x, 90).R));
    }

    [Fact]
    public void A_long_run_ends_with_as_many_objects_on_the_gpu_as_it_began()
    {
        Camera camera = AddCamera(Color.Black);
        camera.Owner.AddComponent<CameraData>().PostProcessing = true;
        Host.Graphics.Resize(64, 36);
        SceneMaterial material = new(Shader.Find("Stage/Unlit")!);
        // Creates one of each kind of object that owns GPU storage. As a function of its own it
        // also lets go of its locals on return, so the collector can reach what was not destroyed.
        void Round(int number)
        {
            Texture2D texture = new(16, 16);
            MeshRenderer quad = AddQuad(new(material) { MainTexture = texture }, Vector3.Zero, 1);
            quad.Owner.AddComponent<SpriteRenderer>().Sprite = Sprite.Create(texture, new(0, 0, 16, 16), Vector2.Zero);
            quad.Owner.AddComponent<LineRenderer>().Positions = [Vector3.Zero, Vector3.One];
            UiDrawing canvas = new()
            {
                Vertices = new UiVertex[3],
                VertexCount = 3,
                Indices = [0, 1, 2],
                IndexCount = 3,
            };
            canvas.Batches.Add(new(0, 3, null, null));
            Host.Graphics.Canvases.Add(canvas);
            RenderTexture target = new(32, 32, samples: 4);
            target.Create();
            // Five different sizes, so the pool cannot serve every request from one target.
            RenderTexture.GetTemporary(8 + number % 5, 8).Create(); // never released
            // Runs from 1.0 down to 0.4 in seven steps, so the pipeline has to replace its own
            // targets again and again.
            Host.Graphics.Pipeline.RenderScale = 1f - number % 7 * 0.1f;
            Frames(1);
            Host.Graphics.Canvases.Clear();
            // The others are left to the garbage collector.
            if (number % 2 == 1)
                Array.ForEach<StageObject?>(
                    [quad.GetComponent<MeshFilter>()!.SharedMesh, texture, target],
                    StageObject.DestroyNow
                );
            // Comes last, because the mesh is looked up through this object above.
            StageObject.DestroyNow(quad.Owner);
        }
        // Brings the renderer to a comparable state before counting: the same scale, abandoned
        // objects collected, and enough frames to delete what they held.
        int Settled()
        {
            Host.Graphics.Pipeline.RenderScale = 1f;
            Frames(1);
            GC.Collect();
            Frames(65); // until the pool frees its unused targets
            return Host.Graphics.GpuObjectCount;
        }
        // An even and an odd round come before the first count, so that objects created on first
        // use and kept are already part of it.
        Round(0);
        Round(1);
        int before = Settled();

        int rounds = Environment.GetEnvironmentVariable("LONG_TESTS") == "1" ? 5000 : 150;
        for (int i = 0; i < rounds; i++)
            Round(i);

        Assert.Equal(before, Settled());
    }
}
