/// <summary>
/// Ground queries and node chores that scripts call many times a frame. The "ByNoGC" functions return vectors as
/// separate numbers, so that a script allocates nothing.
/// </summary>
public static partial class TransformUtil
{
    /// <summary>The length of the ground ray, which starts one unit below this height.</summary>
    public const float GAME_MAX_HEIGHT = 500f;

    /// <summary>The mask of the layer "Ground".</summary>
    public const int LAYER_TERRAIN = 1 << 8;

    /// <summary>The height that is reported where there is no ground.</summary>
    public const float NoGround = -1000f;

    public static void Reset(SceneNode? trans)
    {
        if (trans == null)
            return;
        trans.LocalPosition = Vector3.Zero;
        trans.LocalRotation = Quaternion.Identity;
        trans.LocalScale = Vector3.One;
    }

    public static void Reset(SceneNode? trans, SceneNode? parent)
    {
        ResetParent(trans, parent);
        Reset(trans);
    }

    /// <summary>Sets the parent and keeps the world placement.</summary>
    public static void ResetParent(SceneNode? trans, SceneNode? parent)
    {
        if (trans != null)
            trans.SetParent(parent);
    }

    /// <summary>Copies the local position, rotation and scale of <paramref name="pos"/>.</summary>
    public static void SetPosition(SceneNode? trans, SceneNode pos)
    {
        if (trans == null)
            return;
        trans.LocalPosition = pos.LocalPosition;
        trans.LocalRotation = pos.LocalRotation;
        trans.LocalScale = pos.LocalScale;
    }

    /// <summary>Destroys the first object of that name, searching depth first from the node itself.</summary>
    public static void DeleteChild(SceneNode trans, string? child)
    {
        SceneNode? found = Array.Find(trans.GetComponentsInChildren<SceneNode>(true), node => node.Name == child);
        if (found != null)
            StageObject.DestroyNow(found.Owner);
    }

    /// <summary>Plays a clip from its start, or from its end if the speed is not positive.</summary>
    public static void SetAnimationStateSpeed(AnimationPlayer? anim, string? stateName, int speed)
    {
        if (anim == null || string.IsNullOrEmpty(stateName))
            return;
        AnimationState? state = anim[stateName];
        if (state != null)
        {
            state.Time = speed > 0 ? 0f : state.Length;
            state.Speed = speed;
        }
        anim.Play(stateName);
    }

    public static float GetTerrainY(float x, float z) => CastToGround(x, z, Vector3.Up, out _);

    /// <summary>Without ground the height is <see cref="NoGround"/> and the normal points up.</summary>
    public static float GetTerrainYWithId(float x, float z, out int id, out Vector3 normal, out int areaid)
    {
        ReadIds(x, z, out id, out areaid);
        return CastToGround(x, z, Vector3.Up, out normal);
    }

    /// <summary>Without ground the height is <see cref="NoGround"/> and the normal is zero.</summary>
    public static float GetTerrainYWithIdByNoGC(
        float x,
        float z,
        out int id,
        out float normalX,
        out float normalY,
        out float normalZ,
        out int areaid
    )
    {
        ReadIds(x, z, out id, out areaid);
        float height = CastToGround(x, z, Vector3.Zero, out Vector3 normal);
        (normalX, normalY, normalZ) = (normal.X, normal.Y, normal.Z);
        return height;
    }

    /// <summary>Returns the point with the ground's height in place of its own.</summary>
    internal static Vector3 OnGround(Vector3 point) => point with { Y = GetTerrainY(point.X, point.Z) };

    private static void ReadIds(float x, float z, out int id, out int areaId)
    {
        (id, areaId) = (0, 0);
        if (TerrainHeightConfig.Instance != null)
            TerrainHeightConfig.Instance.GetTerrainHeigh(x, z, out id, out areaId);
    }

    private static float CastToGround(float x, float z, Vector3 normalOnMiss, out Vector3 normal)
    {
        Ray ray = new(new(x, GAME_MAX_HEIGHT - 1f, z), -Vector3.Up);
        bool found = Physics.Raycast(ray, out RaycastHit hit, GAME_MAX_HEIGHT, LAYER_TERRAIN);
        normal = found ? hit.Normal : normalOnMiss;
        return found ? hit.Point.Y : NoGround;
    }
}
