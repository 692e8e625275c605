/*
 * Lets scripts read and write a scene node's transform through separate floats, with out
 * parameters for reading and one argument per component for writing. Each property has overloads
 * for a node and for a scene object; the object overloads only look up the node with NodeOf and
 * pass the call on. The node overloads hold the null check, and the single-number setters reach it
 * by repeating their number in the full setter. So a change to how a property is read or written
 * belongs in its node overload, and the object overload follows. The methods keep no state, and
 * calls need no particular order.
 */
namespace VQ.Lua;

// Position, rotation and scale as plain numbers. A single number sets all components. A missing target reads as the
// identity transform and ignores writes.
public static partial class VQ_LuaShortcut
{
    /// <summary>
    /// Split breaks the vector into the three out values. A missing node passes the default vector
    /// instead, so the caller gets 0, 0, 0 and no exception.
    /// </summary>
    public static void positionLuaGet(this SceneNode? t, out float x, out float y, out float z) =>
        Split(t != null ? t.Position : default, out x, out y, out z);

    /// <summary>
    /// A value of 5 becomes (5, 5, 5). The call is made even on a null node, because the check is
    /// in the overload it reaches.
    /// </summary>
    public static void positionLuaSet(this SceneNode? t, float v) => t.positionLuaSet(v, v, v);

    /// <summary>
    /// The vector is replaced as a whole. To move along one axis, a caller first reads all three
    /// numbers and passes the other two back unchanged.
    /// </summary>
    public static void positionLuaSet(this SceneNode? t, float x, float y, float z)
    {
        if (t != null)
            t.Position = new(x, y, z);
    }

    /// <summary>
    /// An extension method can be called on null, so a missing node travels through to the node
    /// overload, which still assigns all the out values. A null check here would only repeat that
    /// one.
    /// </summary>
    public static void positionLuaGet(this SceneObject? o, out float x, out float y, out float z) =>
        NodeOf(o).positionLuaGet(out x, out y, out z);

    public static void positionLuaSet(this SceneObject? o, float v) => NodeOf(o).positionLuaSet(v);

    public static void positionLuaSet(this SceneObject? o, float x, float y, float z) =>
        NodeOf(o).positionLuaSet(x, y, z);

    /// <summary>
    /// Relative to the parent, where positionLuaGet is in world space. With an unrotated, unscaled
    /// parent at (10, 0, 0), a node whose local position is (1, 0, 0) reads 1, 0, 0 here and 11, 0,
    /// 0 there.
    /// </summary>
    public static void localPositionLuaGet(this SceneNode? t, out float x, out float y, out float z) =>
        Split(t != null ? t.LocalPosition : default, out x, out y, out z);

    public static void localPositionLuaSet(this SceneNode? t, float v) => t.localPositionLuaSet(v, v, v);

    /// <summary>
    /// The numbers are taken in the parent's space, so values read with positionLuaGet must not be
    /// passed here unless the two spaces coincide.
    /// </summary>
    public static void localPositionLuaSet(this SceneNode? t, float x, float y, float z)
    {
        if (t != null)
            t.LocalPosition = new(x, y, z);
    }

    public static void localPositionLuaGet(this SceneObject? o, out float x, out float y, out float z) =>
        NodeOf(o).localPositionLuaGet(out x, out y, out z);

    public static void localPositionLuaSet(this SceneObject? o, float v) => NodeOf(o).localPositionLuaSet(v);

    public static void localPositionLuaSet(this SceneObject? o, float x, float y, float z) =>
        NodeOf(o).localPositionLuaSet(x, y, z);

    /// <summary>
    /// The world rotation as three angles. rotationLuaGet reads the same rotation as four
    /// quaternion components, and the numbers of one form mean nothing in the other.
    /// </summary>
    public static void eulerAnglesLuaGet(this SceneNode? t, out float x, out float y, out float z) =>
        Split(t != null ? t.EulerAngles : default, out x, out y, out z);

    /// <summary>
    /// Sets the angle on all three axes: 90 becomes (90, 90, 90). For a turn about one axis, use
    /// the overload with three numbers and pass 0 for the others.
    /// </summary>
    public static void eulerAnglesLuaSet(this SceneNode? t, float v) => t.eulerAnglesLuaSet(v, v, v);

    public static void eulerAnglesLuaSet(this SceneNode? t, float x, float y, float z)
    {
        if (t != null)
            t.EulerAngles = new(x, y, z);
    }

    public static void eulerAnglesLuaGet(this SceneObject? o, out float x, out float y, out float z) =>
        NodeOf(o).eulerAnglesLuaGet(out x, out y, out z);

    public static void eulerAnglesLuaSet(this SceneObject? o, float v) => NodeOf(o).eulerAnglesLuaSet(v);

    public static void eulerAnglesLuaSet(this SceneObject? o, float x, float y, float z) =>
        NodeOf(o).eulerAnglesLuaSet(x, y, z);

    /// <summary>
    /// The angles relative to the parent, so they stay the same when only the parent turns, while
    /// those of eulerAnglesLuaGet change.
    /// </summary>
    public static void localEulerAnglesLuaGet(this SceneNode? t, out float x, out float y, out float z) =>
        Split(t != null ? t.LocalEulerAngles : default, out x, out y, out z);

    public static void localEulerAnglesLuaSet(this SceneNode? t, float v) => t.localEulerAnglesLuaSet(v, v, v);

    public static void localEulerAnglesLuaSet(this SceneNode? t, float x, float y, float z)
    {
        if (t != null)
            t.LocalEulerAngles = new(x, y, z);
    }

    public static void localEulerAnglesLuaGet(this SceneObject? o, out float x, out float y, out float z) =>
        NodeOf(o).localEulerAnglesLuaGet(out x, out y, out z);

    public static void localEulerAnglesLuaSet(this SceneObject? o, float v) => NodeOf(o).localEulerAnglesLuaSet(v);

    public static void localEulerAnglesLuaSet(this SceneObject? o, float x, float y, float z) =>
        NodeOf(o).localEulerAnglesLuaSet(x, y, z);

    /// <summary>
    /// Right, up and forward are the node's own axes as directions. The three groups of overloads
    /// differ only in the property they reach.
    /// </summary>
    public static void rightLuaGet(this SceneNode? t, out float x, out float y, out float z) =>
        Split(t != null ? t.Right : default, out x, out y, out z);

    /// <summary>
    /// Equal components give a diagonal direction: 1 becomes (1, 1, 1), not the x axis.
    /// </summary>
    public static void rightLuaSet(this SceneNode? t, float v) => t.rightLuaSet(v, v, v);

    /// <summary>
    /// The direction is handed to the node as given, with no normalising here.
    /// </summary>
    public static void rightLuaSet(this SceneNode? t, float x, float y, float z)
    {
        if (t != null)
            t.Right = new(x, y, z);
    }

    public static void rightLuaGet(this SceneObject? o, out float x, out float y, out float z) =>
        NodeOf(o).rightLuaGet(out x, out y, out z);

    public static void rightLuaSet(this SceneObject? o, float v) => NodeOf(o).rightLuaSet(v);

    public static void rightLuaSet(this SceneObject? o, float x, float y, float z) => NodeOf(o).rightLuaSet(x, y, z);

    public static void upLuaGet(this SceneNode? t, out float x, out float y, out float z) =>
        Split(t != null ? t.Up : default, out x, out y, out z);

    public static void upLuaSet(this SceneNode? t, float v) => t.upLuaSet(v, v, v);

    public static void upLuaSet(this SceneNode? t, float x, float y, float z)
    {
        if (t != null)
            t.Up = new(x, y, z);
    }

    public static void upLuaGet(this SceneObject? o, out float x, out float y, out float z) =>
        NodeOf(o).upLuaGet(out x, out y, out z);

    public static void upLuaSet(this SceneObject? o, float v) => NodeOf(o).upLuaSet(v);

    public static void upLuaSet(this SceneObject? o, float x, float y, float z) => NodeOf(o).upLuaSet(x, y, z);

    public static void forwardLuaGet(this SceneNode? t, out float x, out float y, out float z) =>
        Split(t != null ? t.Forward : default, out x, out y, out z);

    /// <summary>
    /// As with the other axes, one number means a diagonal. To point along the z axis, pass 0, 0, 1
    /// to the overload with three numbers.
    /// </summary>
    public static void forwardLuaSet(this SceneNode? t, float v) => t.forwardLuaSet(v, v, v);

    public static void forwardLuaSet(this SceneNode? t, float x, float y, float z)
    {
        if (t != null)
            t.Forward = new(x, y, z);
    }

    public static void forwardLuaGet(this SceneObject? o, out float x, out float y, out float z) =>
        NodeOf(o).forwardLuaGet(out x, out y, out z);

    public static void forwardLuaSet(this SceneObject? o, float v) => NodeOf(o).forwardLuaSet(v);

    public static void forwardLuaSet(this SceneObject? o, float x, float y, float z) =>
        NodeOf(o).forwardLuaSet(x, y, z);

    /// <summary>
    /// The fallback is named because the default vector would be 0, 0, 0, a scale that collapses an
    /// object. A missing node reads as 1, 1, 1, so a script can multiply by the result without
    /// wiping out its values.
    /// </summary>
    public static void localScaleLuaGet(this SceneNode? t, out float x, out float y, out float z) =>
        Split(t != null ? t.LocalScale : Vector3.One, out x, out y, out z);

    /// <summary>
    /// Scales evenly: 2 becomes (2, 2, 2), which keeps the proportions only if the components were
    /// equal before, since it replaces the scale and does not multiply it.
    /// </summary>
    public static void localScaleLuaSet(this SceneNode? t, float v) => t.localScaleLuaSet(v, v, v);

    public static void localScaleLuaSet(this SceneNode? t, float x, float y, float z)
    {
        if (t != null)
            t.LocalScale = new(x, y, z);
    }

    public static void localScaleLuaGet(this SceneObject? o, out float x, out float y, out float z) =>
        NodeOf(o).localScaleLuaGet(out x, out y, out z);

    public static void localScaleLuaSet(this SceneObject? o, float v) => NodeOf(o).localScaleLuaSet(v);

    public static void localScaleLuaSet(this SceneObject? o, float x, float y, float z) =>
        NodeOf(o).localScaleLuaSet(x, y, z);

    /// <summary>
    /// The world scale includes the scaling of the parents and has only getters here; the scale
    /// that can be set is the local one.
    /// </summary>
    public static void lossyScaleLuaGet(this SceneNode? t, out float x, out float y, out float z) =>
        Split(t != null ? t.WorldScale : Vector3.One, out x, out y, out z);

    public static void lossyScaleLuaGet(this SceneObject? o, out float x, out float y, out float z) =>
        NodeOf(o).lossyScaleLuaGet(out x, out y, out z);

    // No numbers mean the identity rotation, three are Euler angles, and four are the quaternion's components, which
    // are not normalised.
    public static void rotationLuaGet(this SceneNode? t, out float x, out float y, out float z, out float w) =>
        Split(t != null ? t.Rotation : default, out x, out y, out z, out w);

    /// <summary>
    /// The number of arguments alone selects the meaning, so there is no single-number form as for
    /// the other properties.
    /// </summary>
    public static void rotationLuaSet(this SceneNode? t)
    {
        if (t != null)
            t.Rotation = Quaternion.Identity;
    }

    /// <summary>
    /// Three zeros give the same rotation as the overload without numbers.
    /// </summary>
    public static void rotationLuaSet(this SceneNode? t, float x, float y, float z)
    {
        if (t != null)
            t.Rotation = Quaternion.Euler(new(x, y, z));
    }

    /// <summary>
    /// Takes the four numbers of rotationLuaGet in the same order, so a rotation that was read can
    /// be put back exactly. All four are needed: a quarter turn about y reads as about 0, 0.7071,
    /// 0, 0.7071, and leaving out the last would select the overload above and treat 0.7071 as an
    /// angle.
    /// </summary>
    public static void rotationLuaSet(this SceneNode? t, float x, float y, float z, float w)
    {
        if (t != null)
            t.Rotation = new(x, y, z, w);
    }

    public static void rotationLuaGet(this SceneObject? o, out float x, out float y, out float z, out float w) =>
        NodeOf(o).rotationLuaGet(out x, out y, out z, out w);

    public static void rotationLuaSet(this SceneObject? o) => NodeOf(o).rotationLuaSet();

    public static void rotationLuaSet(this SceneObject? o, float x, float y, float z) =>
        NodeOf(o).rotationLuaSet(x, y, z);

    /// <summary>
    /// Each object overload must forward the same number of arguments, because dropping one would
    /// still compile but select another meaning.
    /// </summary>
    public static void rotationLuaSet(this SceneObject? o, float x, float y, float z, float w) =>
        NodeOf(o).rotationLuaSet(x, y, z, w);

    public static void localRotationLuaGet(this SceneNode? t, out float x, out float y, out float z, out float w) =>
        Split(t != null ? t.LocalRotation : default, out x, out y, out z, out w);

    /// <summary>
    /// Aligns the node with its parent, while rotationLuaSet without numbers aligns it with the
    /// world. The two agree only if the parent itself is unrotated.
    /// </summary>
    public static void localRotationLuaSet(this SceneNode? t)
    {
        if (t != null)
            t.LocalRotation = Quaternion.Identity;
    }

    public static void localRotationLuaSet(this SceneNode? t, float x, float y, float z)
    {
        if (t != null)
            t.LocalRotation = Quaternion.Euler(new(x, y, z));
    }

    /// <summary>
    /// Expects components relative to the parent, as localRotationLuaGet returns them. Those of
    /// rotationLuaGet would have the parent's rotation applied on top.
    /// </summary>
    public static void localRotationLuaSet(this SceneNode? t, float x, float y, float z, float w)
    {
        if (t != null)
            t.LocalRotation = new(x, y, z, w);
    }

    public static void localRotationLuaGet(this SceneObject? o, out float x, out float y, out float z, out float w) =>
        NodeOf(o).localRotationLuaGet(out x, out y, out z, out w);

    public static void localRotationLuaSet(this SceneObject? o) => NodeOf(o).localRotationLuaSet();

    public static void localRotationLuaSet(this SceneObject? o, float x, float y, float z) =>
        NodeOf(o).localRotationLuaSet(x, y, z);

    public static void localRotationLuaSet(this SceneObject? o, float x, float y, float z, float w) =>
        NodeOf(o).localRotationLuaSet(x, y, z, w);
}
