using static SkillEditor.ActionEnum;

/// <summary>
/// Marks on the ground where a hit will land. The mark fills up over the command's duration, in real time.
/// </summary>
public sealed class ProcessWarning : ProcessBase
{
    // The shapes' templates are one unit across, and are scaled to their size.
    private const float STANDARD_RADIUS = 0.5f;
    private const float STANDARD_LENGTH = 0.5f;

    /// <summary>In world units.</summary>
    private const float STANDARD_EDGE_WIDTH = 0.1f;

    /// <summary>The shape's parent. Between uses it hangs below the last owner, and is destroyed with it.</summary>
    private SceneObject? mObj;
    private EffectInstance? warningShape;

    public override void Start()
    {
        var anchorType = (WarningBaseE)commandInfo.m_WarningBase;
        SceneNode? anchor = anchorType switch
        {
            WarningBaseE.CASTER => transform,
            WarningBaseE.TARGET => actionProcess.GetFixedTargetHook(skillId, targetObjId),
            _ => null,
        };
        if (!active)
            return;
        Vector3 offset = ConvertV3(commandInfo.m_WarningOffset); // forward, up and right
        float angle = commandInfo.m_WarningAngle;
        if (anchor != null)
            PlaceHolder(
                commandInfo.m_WarningFollow ? anchor : null,
                anchor.Position + anchor.TransformDirection(new(offset.Z, offset.Y, offset.X)),
                anchor.EulerAngles.Y + angle
            );
        else if (anchorType == WarningBaseE.POS)
            PlaceHolder(null, position, angle);
        else
            PlaceHolder(null, Vector3.Zero, 0f);

        var shape = (WarningShapeE)commandInfo.m_WarningShape;
        if (shape == WarningShapeE.RECT)
            ShowRect(commandInfo.m_WarningParam1, commandInfo.m_WarningParam2);
        else if (shape is WarningShapeE.CIRCLE or WarningShapeE.SECTOR or WarningShapeE.RING)
            ShowRound(shape, commandInfo.m_WarningParam1, commandInfo.m_WarningParam2);
    }

    public override void End()
    {
        warningShape?.Remove();
        warningShape = null;
        if (mObj == null || !mObj.ActiveSelf)
            return;
        mObj.SetActive(false);
        mObj.Node.SetParent(transform != null ? transform : null);
    }

    public override void Reset()
    {
        DebugLog.Guard(End); // A broken action has skipped it, and it sends no notice.
        base.Reset();
    }

    public override void StoreProcess() => Pools.processWarningPool.Recycle(this);

    private void PlaceHolder(SceneNode? parent, Vector3 at, float yaw)
    {
        if (mObj == null || mObj.IsDoomed)
            mObj = new("Warning");
        mObj.Node.SetParent(parent);
        mObj.SetActive(true);
        mObj.Node.LocalScale = Vector3.One;
        mObj.Node.SetPositionAndRotation(at, Quaternion.Euler(0f, yaw, 0f));
    }

    /// <param name="second">The inner diameter of a ring, or the angle of a sector.</param>
    private void ShowRound(WarningShapeE shape, float diameter, float second)
    {
        WarningSectorDriver? driver = TakeShape<WarningSectorDriver>("WarningSector", diameter);
        if (driver == null)
            return;
        float edge = diameter > 0f ? STANDARD_EDGE_WIDTH / diameter : STANDARD_EDGE_WIDTH;
        if (shape == WarningShapeE.RING)
            driver.SetRing(STANDARD_RADIUS, diameter > 0f ? second / diameter * STANDARD_RADIUS : 0f, edge);
        else if (shape == WarningShapeE.SECTOR)
            driver.SetSector(STANDARD_RADIUS, second, edge);
        else
            driver.SetCircle(STANDARD_RADIUS, edge);
        driver.StartFill(commandInfo.m_DurationTime);
    }

    private void ShowRect(float length, float width)
    {
        length = length > 0f ? length : 1f;
        width = width > 0f ? width : 1f;
        float size = MathF.Max(length, width);
        WarningRectDriver? driver = TakeShape<WarningRectDriver>("WarningRect", size);
        if (driver == null)
            return;
        driver.SetRect(
            width / size * STANDARD_LENGTH,
            length / size * STANDARD_LENGTH,
            STANDARD_EDGE_WIDTH / size,
            commandInfo.m_WarningFillCenter
        );
        driver.StartFill(commandInfo.m_DurationTime);
    }

    /// <summary>Returns null if the template is missing or has no renderer.</summary>
    private T? TakeShape<T>(string warningShapeName, float size)
        where T : WarningDriver
    {
        SceneNode holder = mObj!.Node;
        warningShape = EffectInstance.FromCache(warningShapeName, holder.Position, holder.Rotation, holder);
        if (warningShape is null)
            return null;
        SceneObject shape = warningShape.Object!;
        shape.Node.LocalScale = new(size, 1f, size);
        MeshRenderer? renderer = shape.GetComponentInChildren<MeshRenderer>(true);
        return renderer != null ? (T)renderer.Owner.GetOrAddComponent(typeof(T)) : null;
    }
}
