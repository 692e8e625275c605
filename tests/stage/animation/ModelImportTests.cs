/*
 * Packs glTF models with the content packer, loads them back through a ContentStore and compares
 * them with what the SharpGLTF library computes from the same source. Most tests start from the
 * text that Fixture builds, either as it stands or with parts replaced to add a material, damage
 * it or make it impossible. The comparison runs through LargestError, which samples each packed
 * clip at many times and measures its WorldVertices against those of Reference. ScaleTangents has
 * to correct the library's animation before Reference evaluates it. The remaining tests check that
 * bad models and settings end as errors naming the right file.
 */
using System.Runtime.InteropServices;
using System.Text;
using Packer;
using Stage.Assets;
using Stage.Content;
using Gltf = SharpGLTF.Schema2;
using Numerics = System.Numerics;

namespace Stage.Tests;

public sealed class ModelImportTests : HostTest
{
    /// <summary>
    /// The reference model is read with these settings, so that a file with small flaws can still
    /// be compared instead of being refused by the library's strict validation.
    /// </summary>
    private static readonly Gltf.ReadSettings Lenient = new()
    {
        Validation = SharpGLTF.Validation.ValidationMode.TryFix,
    };

    /// <summary>A skinned triangle with a blend shape, and clips with linear, stepped and cubic keys.</summary>
    private static string Fixture()
    {
        (string Type, float[] Numbers)[] arrays =
        [
            ("VEC3", [0, 0, 0, 1, 0, 0, 0.5f, 2, 0]),
            ("VEC4", [1, 0, 0, 0, 0.25f, 0.75f, 0, 0, 0, 1, 0, 0]),
            ("VEC3", [0, 0, 1, 0.5f, 0, 0, 0, 0, 0]),
            (
                "MAT4",
                [1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, -1, 0, 0, 1, 0, 1, 0, 0, -1, 0, 0, 0, 0, 0, 1, 0, 1, -2, 0, 1]
            ),
            ("SCALAR", [0, 2]),
            ("VEC4", [0, 0, 0, 1, 0.5f, 0.5f, 0.5f, 0.5f]),
            ("VEC3", [0, 0, 0, 1, 1, 0, 3, 0, -2, 0, 4, 1, 2, 1, 3, 0, 0, 0]),
            ("SCALAR", [0.25f, 1]),
            ("VEC4", [0, 0, 0, 0, 0, 0, 0, 1, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 0.6f, 0.8f, 0, 0, 0, 0]),
            ("VEC2", [0, 0, 0, 1, 0, 0]),
        ];
        // Twelve bytes, four for each of the three vertices. They come first, so the floats behind
        // them start at a multiple of four, as glTF demands of float accessors: the positions at
        // byte 12, the weights at 12 + 36 = 48.
        List<byte> buffer = [0, 1, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0]; // The joints.
        List<string> views = [];
        List<string> accessors = [];
        foreach (var (type, numbers) in arrays)
        {
            // The digit in the name gives the width, so "VEC3" yields 3. MAT4 must be caught
            // before that, because its fourth character would yield 4 rather than 16.
            int width =
                type == "SCALAR" ? 1
                : type == "MAT4" ? 16
                : type[3] - '0';
            // The accessor is written before its view is added, so views.Count is the index which
            // that view is about to get. Accessor n therefore reads view n, and the JSON below can
            // refer to the arrays by their position.
            accessors.Add(
                $$"""{ "bufferView": {{views.Count}}, "componentType": 5126, "type": "{{type}}", "count": {{numbers.Length / width}} }"""
            );
            views.Add($$"""{ "buffer": 0, "byteOffset": {{buffer.Count}}, "byteLength": {{numbers.Length * 4}} }""");
            buffer.AddRange(MemoryMarshal.AsBytes(numbers.AsSpan()));
        }
        // The joints become accessor 10 and view 10, behind the ten arrays. Both joints are named
        // "Bone", so a clip that found its target by name alone could move the wrong one. The
        // second inverse bind matrix takes that joint's rest position (2, 1, 0) to the origin but
        // also turns it a quarter about Z, so the rest pose differs from the bind pose. The last
        // animation has no name.
        return $$"""
            { "asset": { "version": "2.0" }, "scenes": [{ "nodes": [0, 2] }],
              "nodes": [{ "name": "Bone", "translation": [1, 0, 0], "children": [1] }, { "name": "Bone", "translation": [1, 1, 0] },
                { "mesh": 0, "skin": 0 }],
              "skins": [{ "joints": [0, 1], "inverseBindMatrices": 3 }],
              "meshes": [{ "weights": [0.5], "extras": { "targetNames": ["Smile"] }, "primitives": [
                { "attributes": { "POSITION": 0, "WEIGHTS_0": 1, "JOINTS_0": 10, "TEXCOORD_2": 9 }, "targets": [{ "POSITION": 2 }] }] }],
              "animations": [
                { "name": "Linear", "samplers": [{ "input": 4, "output": 5 }, { "input": 4, "output": 7 }], "channels": [
                  { "sampler": 0, "target": { "node": 0, "path": "rotation" } }, { "sampler": 1, "target": { "node": 2, "path": "weights" } }] },
                { "name": "Step", "samplers": [{ "input": 4, "output": 5, "interpolation": "STEP" }],
                  "channels": [{ "sampler": 0, "target": { "node": 1, "path": "rotation" } }] },
                { "samplers": [{ "input": 4, "output": 6, "interpolation": "CUBICSPLINE" }, { "input": 4, "output": 8, "interpolation": "CUBICSPLINE" }],
                  "channels": [{ "sampler": 0, "target": { "node": 1, "path": "translation" } }, { "sampler": 1, "target": { "node": 0, "path": "rotation" } }] }],
              "accessors": [{{string.Join(
                ", ",
                accessors
            )}}, { "bufferView": 10, "componentType": 5121, "type": "VEC4", "count": 3 }],
              "bufferViews": [{{string.Join(", ", views)}}, { "buffer": 0, "byteLength": 12 }],
              "buffers": [{ "byteLength": {{buffer.Count}}, "uri": "data:application/octet-stream;base64,{{Convert.ToBase64String([
                .. buffer,
            ])}}" }] }
            """;
    }

    [Fact]
    public void An_imported_model_moves_as_the_library_evaluates_it()
    {
        Assert.Empty(
            ContentTests.PackInto(
                Folder,
                ("Toy.gltf", Fixture()),
                ("Toy.gltf.json", """{ "Scale": 2, "Loop": ["Step"] }"""),
                ("Pet.template.json", """{ "template": "Toy", "Animator": {} }""")
            )
        );
        using ContentStore store = new(Folder + "/out");
        // The factor 2 repeats the Scale of the settings file, since the reference is computed
        // from the unscaled source.
        Assert.InRange(LargestError(store, "Toy", Folder + "/source/Toy.gltf", 2), 0f, 1e-4f);

        // Clips carry the model's name in front and keep the order of the file. The nameless one
        // is called Clip, and only the one listed under Loop repeats.
        Assert.Equal(
            ["Toy_Linear False", "Toy_Step True", "Toy_Clip False"],
            store
                .LoadAll("", typeof(AnimationClip))
                .Cast<AnimationClip>()
                .Select(clip => $"{clip.Name} {clip.IsLooping}")
        );
        Mesh mesh = ((Animator)store.Load("Pet", typeof(Animator))!)
            .GetComponentInChildren<SkinnedRenderer>(true)!
            .SharedMesh!;
        // The source has no NORMAL attribute, so the importer has to supply the normals itself.
        Assert.Equal((Vector3.Forward, "Smile"), (mesh.Normals[0], mesh.GetBlendShapeName(0)));
        // The source gives vertex 1 the weights 0.25 for joint 0 and 0.75 for joint 1. The mesh
        // lists the heavier one first.
        Assert.Equal((1, 0.75f), (mesh.BoneWeights[1].Bone0, mesh.BoneWeights[1].Weight0));
        // TEXCOORD_2 counts from zero and so arrives as Uv3. V is turned over: 0, 1, 0 in the
        // source becomes 1, 0, 1.
        Assert.Equal([1, 0, 1], mesh.Uv3.Select(uv => uv.Y));
    }

    [Fact]
    public void A_misspelt_clip_that_shall_loop_is_an_error()
    {
        var errors = ContentTests.PackInto(
            Folder,
            ("Toy.gltf", Fixture()),
            ("Toy.gltf.json", "{ \"Scale\": 2,\n \"Loop\": [\"Stepp\"] }")
        );
        // The 2 is the line in the settings file that holds Loop, and the clips are listed under
        // the names a user has to write, without the model's prefix.
        Assert.Equal(
            "Toy.gltf.json(2): The model has no clip \"Stepp\". It has Linear, Step, Clip.",
            Assert.Single(errors).ToString()
        );
    }

    [Fact]
    public void A_material_gets_its_colour_transparency_and_repacked_maps_from_files_beside_the_model()
    {
        Texture2D picture = new(1, 1);
        picture.SetPixels32([new(10, 200, 60, 255)]);
        File.WriteAllBytes(
            Directory.CreateDirectory(Folder + "/source/toys").FullName + "/a map.png",
            picture.EncodeToPng()
        );
        // The text takes the place of the key "skins" and ends with that key, so the fixture's own
        // skins follow it and the JSON stays valid. The image's address is percent-encoded, while
        // the file on disk has a real space in its name.
        const string materials = """
            "images": [{ "uri": "a%20map.png" }], "textures": [{ "source": 0 }],
            "materials": [{ "name": "Glass", "alphaMode": "BLEND", "occlusionTexture": { "index": 0 },
              "pbrMetallicRoughness": { "baseColorFactor": [0.214, 1, 1, 0.5], "roughnessFactor": 0.5,
                "metallicRoughnessTexture": { "index": 0 } } }],
            "skins"
            """;
        string model = Fixture().Replace("\"skins\"", materials).Replace("\"targets\"", "\"material\": 0, \"targets\"");
        Assert.Empty(ContentTests.PackInto(Folder, ("toys/Toy.gltf", model)));
        using ContentStore store = new(Folder + "/out");
        var glass = (SceneMaterial)store.Load("toys/Toy_Glass", typeof(SceneMaterial))!;

        // The base colour factor is linear and the material's colour is sRGB: 0.214 becomes 0.5.
        // Alpha is not converted and stays 0.5.
        Assert.Equal(0.5f, glass.Color.R, 0.001f);
        Assert.Equal((0.5f, 3000, 0f), (glass.Color.A, glass.RenderQueue, glass.GetFloat("_ZWrite")));
        // glTF keeps roughness in green and metalness in blue. Metalness 60 moves to red.
        // Roughness 200 times its factor 0.5 is 100, and alpha holds the smoothness, 255 - 100 =
        // 155.
        Assert.Equal(new Color32(60, 0, 0, 155), ((Texture2D)glass.GetTexture("_MetallicGlossMap")!).Raw[0]);
        // Occlusion is the red channel of the source, here 10, and is moved to green.
        Assert.Equal(10, ((Texture2D)glass.GetTexture("_OcclusionMap")!).Raw[0].G);
    }

    /// <summary>Checks every model in the folder that the environment variable MODELS names.</summary>
    [Fact(Explicit = true)]
    public void Models_from_outside_move_as_the_library_evaluates_them()
    {
        string folder = Environment.GetEnvironmentVariable("MODELS")!;
        Assert.Empty(ContentPacker.Pack([folder], Folder + "/out"));
        using ContentStore store = new(Folder + "/out");
        foreach (string file in Directory.GetFiles(folder, "*.gl*"))
        {
            // These models are compared at scale 1, so a settings file with another Scale beside
            // one of them would make it fail.
            float error = LargestError(store, Path.GetFileNameWithoutExtension(file), file, 1);
            Console.WriteLine($"{Path.GetFileName(file)}: {error}");
            Assert.InRange(error, 0f, 1e-4f);
        }
    }

    /// <summary>
    /// Each damaged variant may load or be refused, but an exception that escapes the packer, or an
    /// error that names another file, fails the test. The binary form is made from the same fixture
    /// by the library.
    /// </summary>
    [Theory]
    [InlineData("glb")]
    [InlineData("gltf")]
    public void A_damaged_model_is_an_error_of_its_file_or_loads(string ending)
    {
        byte[] whole = Encoding.UTF8.GetBytes(Fixture());
        if (ending == "glb")
            whole =
            [
                .. Gltf
                    .ReadContext.Create(_ => default)
                    .WithSettingsFrom(Lenient)
                    .ReadSchema2(new MemoryStream(whole))
                    .WriteGLB(new() { Validation = SharpGLTF.Validation.ValidationMode.Skip }),
            ];
        string file = Path.Combine(Directory.CreateDirectory(Folder + "/source").FullName, "Toy." + ending);
        int refused = 0;
        // This counter only grows, whether or not memory is collected. It therefore also shows
        // large buffers that were allocated for a damaged length and dropped at once.
        long before = GC.GetTotalAllocatedBytes();
        foreach (byte[] damaged in Damage.Variants(whole, 150))
        {
            File.WriteAllBytes(file, damaged);
            var errors = ContentPacker.Pack([Folder + "/source"], Folder + "/out");
            Assert.All(errors, error => Assert.Equal("Toy." + ending, error.File));
            refused += errors.Count;
        }
        // The lower bound shows that the damage is mostly noticed. Without it, a packer that
        // ignored broken input would pass.
        Assert.InRange(refused, 100, 150);
        Assert.InRange(GC.GetTotalAllocatedBytes() - before, 0, 1 << 30);
    }

    /// <summary>
    /// Four cases that are valid JSON: an accessor without data that claims 900 million vectors,
    /// about 10.8 GB of floats; a node that is its own grandparent, since node 0 already has node 1
    /// as a child; a skin with one joint while the vertices also use joint 1; and a buffer outside
    /// the folder, where the old data ends up in a harmless "name". The first text of each pair
    /// must match the fixture to the letter, or Replace changes nothing and the model packs without
    /// an error.
    /// </summary>
    [Theory]
    [InlineData(
        "\"bufferView\": 0, \"componentType\": 5126, \"type\": \"VEC3\", \"count\": 3",
        "\"componentType\": 5126, \"type\": \"VEC3\", \"count\": 900000000"
    )]
    [InlineData("\"translation\": [1, 1, 0]", "\"children\": [0]")]
    [InlineData("\"joints\": [0, 1], \"inverseBindMatrices\": 3", "\"joints\": [0]")]
    [InlineData("\"uri\": \"", "\"uri\": \"../../../../etc/passwd\", \"name\": \"")]
    public void A_well_formed_but_impossible_model_is_an_error(string good, string bad) =>
        Assert.Single(ContentTests.PackInto(Folder, ("Toy.gltf", Fixture().Replace(good, bad))));

    /// <summary>The largest distance of any vertex from its reference, relative to the size of its mesh.</summary>
    private static float LargestError(ContentStore store, string name, string file, float scale)
    {
        Gltf.ModelRoot model = Gltf.ModelRoot.Load(file, Lenient);
        // The prefix picks this model's clips out of a store that may hold several models. Zip
        // stops at the shorter list without complaint, so the counts are compared first.
        var clips = store.LoadAll("", typeof(AnimationClip)).Where(clip => clip.Name.StartsWith(name + "_"));
        Assert.Equal(model.LogicalAnimations.Count, clips.Count());
        float largest = 0f;
        foreach (var (animation, clip) in model.LogicalAnimations.Zip(clips.Cast<AnimationClip>()))
        {
            // This changes only the model in memory, and must happen once per animation: a second
            // call would scale the tangents again.
            ScaleTangents(animation);
            SceneObject copy = StageObject.Instantiate((SceneObject)store.Load(name, typeof(SceneObject))!);
            // The nodes with a mesh are paired with the renderers of the copy purely by order, so
            // the importer has to keep the hierarchy's order.
            var nodes = Gltf.Node.Flatten(model.LogicalScenes[0]).Where(node => node.Mesh is not null);
            // The start just after zero and steps of a 23rd of the length put the samples between
            // the keys, where wrong interpolation shows. A clip of 2 seconds gets 23 samples.
            for (float time = 0.013f; time < animation.Duration; time += animation.Duration / 23f)
            {
                clip.SampleAnimation(copy, time);
                foreach (var (node, renderer) in nodes.Zip(copy.GetComponentsInChildren<Renderer>()))
                foreach (var (theirs, ours) in Reference(node, animation, time).Zip(WorldVertices(renderer)))
                {
                    // The import mirrors X to change the handedness and then scales, so the
                    // reference gets the same treatment before it is compared.
                    float distance = (new Vector3(-theirs.X, theirs.Y, theirs.Z) * scale - ours).Length;
                    // The divisor is at least 1, so a tiny mesh is judged by its absolute error
                    // and a flat or empty box cannot cause a division by zero.
                    largest = MathF.Max(largest, distance / MathF.Max(1f, renderer.Bounds.Size.Length));
                }
            }
        }
        return largest;
    }

    /// <summary>
    /// glTF multiplies cubic tangents by the time between the keys. The library leaves that out, and so is right only
    /// for keys a second apart, unless it is given tangents that are scaled already.
    /// </summary>
    private static void ScaleTangents(Gltf.Animation animation)
    {
        // ToArray takes a snapshot, because the loop creates channels in the collection it would
        // otherwise be walking through. Only rotations and translations are handled, which are the
        // cubic channels of the fixture.
        foreach (Gltf.AnimationChannel channel in animation.Channels.ToArray())
            if (
                channel.TargetNodePath == Gltf.PropertyPath.rotation
                && Scaled(channel.GetRotationSampler(), (q, by) => q * by) is { } turns
            )
                animation.CreateRotationChannel(channel.TargetNode, turns);
            else if (
                channel.TargetNodePath == Gltf.PropertyPath.translation
                && Scaled(channel.GetTranslationSampler(), (v, by) => v * by) is { } moves
            )
                animation.CreateTranslationChannel(channel.TargetNode, moves);

        // Returns null for a sampler that is not cubic, which makes the pattern in the caller fail
        // and leaves that channel as it is.
        static Dictionary<float, (T, T, T)>? Scaled<T>(Gltf.IAnimationSampler<T> sampler, Func<T, float, T> times)
        {
            if (sampler.InterpolationMode != Gltf.AnimationInterpolationMode.CUBICSPLINE)
                return null;
            var keys = sampler.GetCubicKeys().ToArray();
            Dictionary<float, (T, T, T)> scaled = [];
            foreach (var (i, (time, (arriving, value, leaving))) in keys.Index())
            {
                // The first key has no predecessor and the last no successor. The clamped index
                // then finds the key itself, and the factor is 0. With keys at 0 and 2, the first
                // leaving tangent (3, 0, -2) becomes (6, 0, -4), and the second arriving one (0,
                // 4, 1) becomes (0, 8, 2).
                float before = time - keys[Math.Max(0, i - 1)].Key;
                float after = keys[Math.Min(keys.Length - 1, i + 1)].Key - time;
                scaled[time] = (times(arriving, before), value, times(leaving, after));
            }
            return scaled;
        }
    }

    /// <summary>
    /// A skinned mesh is baked first, which applies the current bones and blend shapes. The result
    /// is still local to the renderer, as a plain mesh is, so both go through the node's transform.
    /// </summary>
    private static IEnumerable<Vector3> WorldVertices(Renderer renderer)
    {
        Mesh mesh = new();
        if (renderer is SkinnedRenderer skin)
            skin.BakeMesh(mesh);
        else
            mesh = renderer.GetComponent<MeshFilter>()!.SharedMesh!;
        return mesh.Vertices.Select(renderer.Node.TransformPoint);
    }

    /// <summary>
    /// Computes the vertices straight from the glTF rules, in the file's own coordinates: blend
    /// shapes first, then the weighted sum over four joints.
    /// </summary>
    private static IEnumerable<Numerics.Vector3> Reference(Gltf.Node node, Gltf.Animation animation, float time)
    {
        // A clip that does not animate the weights leaves them at the mesh's default, 0.5 in the
        // fixture. In Linear they run from 0.25 to 1 over 2 seconds, so they are 0.625 after one.
        IReadOnlyList<float> morphs =
            animation.FindMorphChannel(node)?.GetMorphSampler().CreateCurveSampler().GetPoint(time)
            ?? node.Mesh.MorphWeights;
        // These matrices act on row vectors, so the left factor comes first: out of the bind pose,
        // then into the world. A skinned node's own transform is left out, as glTF prescribes.
        // Without a skin, the node's world matrix serves as the only bone.
        Numerics.Matrix4x4[] bones = node.Skin is { } skin
            ? [.. skin.Joints.Select((joint, i) => skin.InverseBindMatrices[i] * joint.GetWorldMatrix(animation, time))]
            : [node.GetWorldMatrix(animation, time)];
        foreach (Gltf.MeshPrimitive primitive in node.Mesh.Primitives)
        foreach (var (index, bound) in primitive.GetVertexAccessor("POSITION").AsVector3Array().Index())
        {
            Numerics.Vector3 point = bound;
            for (int target = 0; target < morphs.Count; target++)
                point += primitive.GetMorphTargetAccessors(target)["POSITION"].AsVector3Array()[index] * morphs[target];
            var joints = primitive.GetVertexAccessor("JOINTS_0")?.AsVector4Array()[index] ?? default;
            // The defaults give a vertex without skin data the full weight on bone 0, so that
            // plain meshes take the same path as skinned ones.
            var weights = primitive.GetVertexAccessor("WEIGHTS_0")?.AsVector4Array()[index] ?? Numerics.Vector4.UnitX;
            Numerics.Vector3 sum = default;
            for (int i = 0; i < 4; i++)
                sum += Numerics.Vector3.Transform(point, bones[(int)joints[i]]) * weights[i];
            yield return sum;
        }
    }
}
