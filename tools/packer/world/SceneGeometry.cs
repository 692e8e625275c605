/*
 * Rebuilds packed scenes as live objects and feeds what stands still in them to one NavBaker. Read
 * takes the scenes in turn: each is decoded, stripped, built and filled, and only then walked from
 * its roots down. References in the objects come back through Resolve, which loads assets by path
 * and keeps them for later scenes. The baker belongs to the instance, so a second Read adds to
 * what the first one gathered.
 */
using Stage;
using Stage.Assets;
using Stage.Collisions;
using Stage.Content;
using Stage.Navigation;

namespace Packer;

/// <summary>Gives a baker the static colliders, terrains and area boxes of compiled scenes.</summary>
/// <param name="layers">The mask of the layers whose colliders and terrains count.</param>
internal sealed class SceneGeometry(AssetCompiler compiler, int layers) : IReferences
{
    /// <summary>
    /// Must be a multiple of 4, because AddCapsule takes a quarter of it as the steps of one cap:
    /// 16 gives 4 steps of 22.5 degrees, which end exactly at 90.
    /// </summary>
    private const int Segments = 16;
    private static readonly Type[] Needed = [typeof(Collider), typeof(Terrain), typeof(MeshFilter), typeof(NavArea)];
    private static readonly Type[] Moving =
    [
        typeof(RigidBody),
        typeof(CharacterController),
        typeof(NavAgent),
        typeof(NavObstacle),
    ];

    private readonly Dictionary<string, StageObject> loaded = [];
    private readonly NavBaker baker = new();

    public NavBaker Read(PackedAsset[] scenes)
    {
        Array.ForEach(scenes, Add);
        return baker;
    }

    private void Add(PackedAsset scene)
    {
        using BinaryReader from = new(new MemoryStream(scene.Bytes.Read()));
        // The result is dropped, but the call is needed: it moves the stream past the leading
        // record to the objects.
        ContentRecord.Read(from);
        List<ObjectContent> roots = ObjectContent.Read(from);
        roots.ForEach(Strip);
        ObjectBuilder builder = new(this);
        SceneObject[] objects = builder.Build(roots);
        builder.Fill();
        Array.ForEach(objects, Add);
    }

    /// <summary>
    /// Loads meshes and terrain data. Other assets do not affect the bake, and must not become its inputs.
    /// </summary>
    public StageObject? Resolve(ContentValue value, Type type)
    {
        if (
            value.Data is not AssetReference { Path: var path }
            || (type != typeof(Mesh) && type != typeof(TerrainData))
        )
            return null;
        if (loaded.TryGetValue(path, out StageObject? known))
            return known;
        if (compiler.FindAsset(path, type) is not { } packed)
            return null; // The scene itself reports a missing asset.
        byte[] bytes = packed.Bytes.Read();
        using BinaryReader from = new(new MemoryStream(bytes));
        ContentRecord fields = ContentRecord.Read(from);
        // Reading the record has left the stream at the first byte after it, so the rest of the
        // array is the asset's own data.
        StageObject asset = AssetLoaderAttribute.Load(type, path, bytes[(int)from.BaseStream.Position..])!;
        AuthoredType.SetAll(asset, fields, this);
        return loaded[path] = asset;
    }

    /// <summary>Removes the components that the bake does not read, because the packer has no host for them.</summary>
    private static void Strip(ObjectContent content)
    {
        // A moving object is switched off as a whole: its components go, and Add later stops at
        // it, so its children are left out too.
        content.Active &= !content.Components.Exists(component => IsAny(component.Type, Moving));
        // A filter matters only beside a mesh collider, which may borrow its mesh in AddMesh. Kept
        // elsewhere, it would make Resolve load a mesh that no shape uses.
        bool needsFilter = content.Components.Exists(component => IsAny(component.Type, typeof(MeshCollider)));
        for (int i = 0; i < content.Components.Count; i++)
        {
            string type = content.Components[i].Type;
            if (!content.Active || !IsAny(type, Needed) || (!needsFilter && IsAny(type, typeof(MeshFilter))))
                content.Components[i] = (ObjectContent.Removed, []);
        }
        content.Children.ForEach(Strip);
    }

    /// <summary>
    /// Counts derived types too, so Collider stands for every kind of collider. A name that
    /// ContentTypes does not find gives false, and Strip then drops that component.
    /// </summary>
    private static bool IsAny(string name, params Type[] types) =>
        ContentTypes.Find(name) is { } type && types.Any(type.IsAssignableTo);

    private void Add(SceneObject owner)
    {
        if (!owner.ActiveSelf)
            return;
        SceneNode node = owner.Node;
        foreach (NavArea area in owner.GetComponents<NavArea>().Where(area => area.Enabled))
            baker.AddArea(BoxOf(node, area.Center, area.Size), area.Area, area.Flags);
        // Tests the bit of the owner's layer: a mask of 5 lets layers 0 and 2 through, but not 1.
        // Areas ignore the mask, and children are visited either way.
        if ((layers >> owner.Layer & 1) != 0)
            AddShapes(owner);
        for (int i = 0; i < node.ChildCount; i++)
            Add(node.GetChild(i).Owner);
    }

    private void AddShapes(SceneObject owner)
    {
        SceneNode node = owner.Node;
        // A set, so that an object whose Terrain and TerrainCollider share the same data adds it
        // once.
        HashSet<TerrainData?> terrains = [.. owner.GetComponents<Terrain>().Where(t => t.Enabled).Select(t => t.Data)];
        foreach (Collider collider in owner.GetComponents<Collider>().Where(c => c.Enabled && !c.IsTrigger))
            switch (collider)
            {
                case BoxCollider box:
                    baker.AddBox(BoxOf(box.WorldShape));
                    break;
                case SphereCollider sphere:
                    AddCapsule(sphere.WorldShape);
                    break;
                case CapsuleCollider capsule:
                    AddCapsule(capsule.WorldShape);
                    break;
                case MeshCollider mesh:
                    AddMesh(node, mesh);
                    break;
                case TerrainCollider terrain:
                    terrains.Add(terrain.Data);
                    break;
            }
        // Only the position is passed on, so a rotation or scale of the node does not reach the
        // baker.
        foreach (TerrainData? terrain in terrains)
            if (terrain != null)
                baker.AddTerrain(terrain, node.Position);
    }

    private static Matrix4x4 BoxOf(SceneNode node, Vector3 center, Vector3 size) =>
        Matrix4x4.Trs(node.TransformPoint(center), node.Rotation, Vector3.Scale(size, node.WorldScale));

    private static Matrix4x4 BoxOf(ConvexShape box) =>
        Matrix4x4.Trs(
            box.Position,
            Quaternion.LookRotation(box.W, box.V.Direction()),
            new Vector3(box.U.Length, box.V.Length, box.W.Length) * 2f
        );

    private void AddMesh(SceneNode node, MeshCollider collider)
    {
        // The collider's own mesh wins over the first filter's. With neither, the collider adds
        // nothing.
        Mesh? mesh = collider.SharedMesh;
        if (mesh == null && node.GetComponents<MeshFilter>() is [var filter, ..])
            mesh = filter.SharedMesh;
        if (mesh == null)
            return;
        var corners = NavBaker.Transform(mesh.Triangles.Select(index => mesh.Vertices[index]), node.LocalToWorld);
        if (collider.Convex)
            baker.AddSolid(corners);
        else
            baker.AddSurface(corners);
    }

    private void AddCapsule(ConvexShape capsule)
    {
        var (center, radius, halfLength) = (capsule.Position, capsule.Radius, capsule.U.Length);
        // A sphere comes here without a half length and gets the upright axis, which avoids a
        // division by zero.
        Vector3 axis = halfLength > 0f ? capsule.U / halfLength : Vector3.Up;

        // The rings go from pole to pole. The equator comes twice, once for each cap.
        const int equator = Segments / 4;
        List<Vector3> corners = [];
        // Ten rings of points give nine bands. The fifth joins the two equators and forms the
        // straight side; on a sphere it has no height.
        for (int ring = 0; ring <= 2 * equator; ring++)
        for (int around = 0; around < Segments; around++)
        {
            var (a, b) = (Point(ring, around), Point(ring, around + 1));
            var (c, d) = (Point(ring + 1, around), Point(ring + 1, around + 1));
            corners.AddRange(a, b, c, b, d, c);
        }
        baker.AddSolid(
            NavBaker.Transform(corners, Matrix4x4.Trs(center, Quaternion.FromToRotation(Vector3.Up, axis), Vector3.One))
        );

        // Returns a point of the upright capsule around the origin. From the second equator on,
        // the angle is that of the ring before. With a radius of 0.5 and a half length of 1, rings
        // 0, 4, 5 and 9 lie at heights 1.5, 1, -1 and -1.5.
        Vector3 Point(int ring, int around)
        {
            const float step = MathF.Tau / Segments;
            var (across, up) = MathF.SinCos((ring <= equator ? ring : ring - 1) * step);
            var (sin, cos) = MathF.SinCos(around * step);
            return new Vector3(across * cos, up, across * sin) * radius
                + Vector3.Up * (ring <= equator ? halfLength : -halfLength);
        }
    }
}
