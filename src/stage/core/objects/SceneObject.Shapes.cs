namespace Stage;

/// <summary>The ready-made objects of <see cref="SceneObject.CreateShape"/>.</summary>
public enum SceneShape
{
    /// <summary>One unit a side.</summary>
    Cube,

    /// <summary>One unit across.</summary>
    Sphere,

    /// <summary>Two units high and one across.</summary>
    Capsule,

    /// <summary>Two units high and one across.</summary>
    Cylinder,

    /// <summary>A level square of ten units a side.</summary>
    Plane,

    /// <summary>An upright square of one unit a side, which faces -z.</summary>
    Quad,
}

// Objects to try things out with, before there is content.
public sealed partial class SceneObject
{
    /// <summary>Makes an object that shows a light grey shape and has its collider.</summary>
    public static SceneObject CreateShape(SceneShape shape)
    {
        Graphics.BuiltIn builtIn = StageHost.Current.Graphics.BuiltIn;
        SceneObject made = new(shape.ToString(), typeof(MeshFilter));
        made.GetComponent<MeshFilter>()!.SharedMesh = builtIn.MeshOf(shape);
        made.AddComponent<MeshRenderer>().SharedMaterial = builtIn.Surface;
        switch (shape)
        {
            case SceneShape.Cube:
                made.AddComponent<BoxCollider>().Size = Vector3.One;
                break;
            case SceneShape.Sphere:
                made.AddComponent<SphereCollider>().Radius = 0.5f;
                break;
            case SceneShape.Capsule:
                CapsuleCollider capsule = made.AddComponent<CapsuleCollider>();
                (capsule.Radius, capsule.Height) = (0.5f, 2f);
                break;
            default:
                made.AddComponent<MeshCollider>().Convex = shape == SceneShape.Cylinder;
                break;
        }
        return made;
    }
}
