/*
 * Starts the movement that the command's target type asks for. Start takes hold of the character
 * or effect, and Move picks the method for the type. Moves of the character end in HandOver, which
 * sends them to the scripts, while effects fly through FlyToHit, Chase and FlyArcs. Calls to the
 * scripts can end the command at once, so the active flag is checked again after them. End reports
 * the end of the move and releases the lock that Start took.
 */
using static SkillEditor.ActionEnum;

/// <summary>
/// Moves the character or one of the action's effects. The character's position belongs to the scripts, so they only
/// get a destination and a speed. Effects are flown by the client.
/// </summary>
public sealed partial class ProcessTranslate : ProcessBase
{
    private TranslateTargetE TargetType => (TranslateTargetE)commandInfo.m_TranslateTargetType;
    private ControlObjectIdE ControlId => (ControlObjectIdE)commandInfo.m_TranslateControlId;
    private bool MovesOwner => ControlId == ControlObjectIdE.ACTOR;

    // The three numbers of the offset are not coordinates.
    private float Distance => commandInfo.m_TranslateOffset.m_X;
    /// <summary>
    /// When effects fly in arcs, the same number is the delay between them instead.
    /// </summary>
    private float Rise => commandInfo.m_TranslateOffset.m_Y;
    private float Speed => commandInfo.m_TranslateOffset.m_Z;

    public override void Start()
    {
        if (commandInfo.m_TranslateDisableGravity)
            actionProcess.ProcessGravityStart(true);
        SceneNode? moved = active && transform != null ? TakeControlObject() : null;
        if (moved != null)
            Move(moved);
        // The lock is taken last and only if the command is still active, since otherwise End may
        // already have released it.
        if (active)
            actionProcess.TranslateLock(skillId, true);
    }

    public override void End()
    {
        // A block charge has no case in Move and starts no movement here, so only its lock is
        // released.
        if (TargetType != TranslateTargetE.BlockCharge)
            actionProcess.TranslateEnd();
        actionProcess.TranslateLock(skillId, false);
    }

    public override void StoreProcess() => Pools.processTranslatePool.Recycle(this);

    /// <summary>An effect is detached from its hook.</summary>
    private SceneNode? TakeControlObject()
    {
        if (MovesOwner)
            return transform;
        SceneObject? controlObject = GetControlEffectObject!(ControlId);
        if (controlObject == null)
            return null;
        // This comes before Move reads the position, and from then on the effect no longer follows
        // the character.
        controlObject.Node.SetParent(null);
        return controlObject.Node;
    }

    private void Move(SceneNode moved)
    {
        Vector3 start = moved.Position;
        Vector3 forward = moved.Forward;
        switch (TargetType)
        {
            case TranslateTargetE.Normal:
                MoveAhead(start, forward);
                break;
            case TranslateTargetE.Target:
                MoveToTarget(start, forward);
                break;
            case TranslateTargetE.Hit:
                // This goal serves only if there is no target. It lies ahead of the character, not
                // of the effect, and is raised by the offset's second number.
                FlyToHit(start + transform!.Forward * Distance + Vector3.Up * Rise);
                break;
            case TranslateTargetE.CustomPosition:
                MoveToPosition(start);
                break;
            case TranslateTargetE.AttackRange:
                MoveIntoRange(start, forward);
                break;
            case TranslateTargetE.TrackTarget:
                Track(start, forward);
                break;
            case TranslateTargetE.ArcToTarget when !MovesOwner:
                FlyArcs();
                break;
        }
    }

    private void MoveAhead(Vector3 start, Vector3 forward) => HandOver(start, start + forward * Distance, Speed, Rise);

    private void MoveToTarget(Vector3 start, Vector3 forward)
    {
        SceneNode? target = actionProcess.GetFixedTargetPosition(skillId, targetObjId);
        // Without a target the move goes straight ahead. With one, the speed of 0 makes HandOver
        // work it out from the duration, and the target's own height stands in where no ground is
        // found.
        if (target == null)
            MoveAhead(start, forward);
        else
            HandOver(start, target.Position with { Y = GroundHeight(target.Position) ?? target.Position.Y }, 0f, 0f);
    }

    private void MoveToPosition(Vector3 start)
    {
        // The start is cut to two decimals towards zero, so 1.239 becomes 1.23 and -1.239 becomes
        // -1.23. Its height is 0, as in the line below, so the direction is level.
        Vector3 source = new(MathF.Truncate(start.X * 100f) / 100f, 0f, MathF.Truncate(start.Z * 100f) / 100f);
        Vector3 along = (position with { Y = 0f } - source).Normalized;
        Vector3 offset = ConvertV3(commandInfo.m_TranslatePositionOffset);
        // The offset is relative to the way there: z goes further along it, x to the side, and y
        // is used as the rise. From the origin to (0, 0, 10), an offset of (1, 0, 2) leads to x 1
        // and z 12.
        Vector3 destination = position + offset.Z * along - offset.X * Vector3.Cross(along, Vector3.Up).Normalized;
        destination.Y = TransformUtil.GetTerrainY(destination.X, destination.Z); // The scripts know "no ground".
        HandOver(source, destination, 0f, offset.Y);
    }

    private void MoveIntoRange(Vector3 start, Vector3 forward)
    {
        // The scripts decide how far to go, and 0 means no move at all.
        float distance = actionProcess.TranslateZ(skillId, Distance, targetObjId);
        if (distance == 0f)
            return;
        // A speed of 0 would make HandOver derive one from the duration. The 1 is written into the
        // command's data, where Speed reads it below.
        if (Speed == 0f)
            commandInfo.m_TranslateOffset.m_Z = 1f;
        Vector3 end = start + forward * distance;
        // If there is no ground at the end, the scripts are still called, but with the start as
        // the destination.
        HandOver(start, GroundHeight(end) is null ? start : end, Speed, 0f);
    }

    private void Track(Vector3 start, Vector3 forward)
    {
        // For the character, the target's ID goes along with a destination straight ahead. An
        // effect chases the target's hit point instead.
        SceneNode? target = actionProcess.GetFixedTargetHook(skillId, targetObjId);
        if (target == null)
            MoveAhead(start, forward);
        else if (MovesOwner)
            HandOver(start, start + forward * Distance, Speed, 0f, targetObjId);
        else
            Chase(target);
    }

    /// <summary>Ground at a height of 0 or less counts as none.</summary>
    private static float? GroundHeight(Vector3 at) =>
        TransformUtil.GetTerrainY(at.X, at.Z) is > 0f and var height ? height : null;

    /// <summary>
    /// Asks the scripts to move the character. Without a speed, the move takes the command's duration.
    /// </summary>
    private void HandOver(Vector3 source, Vector3 destination, float speed, float rise, int targetId = -1)
    {
        const float negligible = 0.0001f;
        // Moves of an effect that reach this point are dropped, and so are those in a preview.
        if (!active || !MovesOwner || InPreview)
            return;
        float duration = commandInfo.m_DurationTime;
        // Only the level distance counts: 6 in a duration of 2 gives a speed of 3, which a time
        // scale of 2 then raises to 6. With a duration of 0 the speed stays as given.
        if (MathF.Abs(speed) < negligible && duration > 0f)
            speed = ((destination - source) with { Y = 0f }).Length / duration;
        // A rise takes the whole duration. Without one, both its time and its height are 0.
        var (riseTime, height) = MathF.Abs(rise) < negligible ? (0f, 0f) : (ToSeconds(duration), rise);
        actionProcess.TranslateStart(speed * timeScale, destination, riseTime, height, targetId, segmentIndex);
    }
}
