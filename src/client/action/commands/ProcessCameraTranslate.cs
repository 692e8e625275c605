/*
 * Moves the camera through a list of timed segments, with m_CameraTranslateDuration giving both
 * their number and their lengths. Start begins segment 0, and Update begins the next one when the
 * current time is up. StartSegment gathers the settings of one segment and sends them to the
 * preview camera or to the scripts, as PREVIEWMODE decides. End releases the camera through the
 * same choice, even if some segments have not been played.
 */
using SkillEditor;
using static SkillEditor.ActionEnum;

/// <summary>
/// Asks the scripts to move the local player's camera, one segment after the other. In preview mode it moves the
/// preview's camera itself.
/// </summary>
public sealed class ProcessCameraTranslate : ProcessBase
{
    /// <summary>
    /// Equals the number of durations once the last segment is over; HasSegment is then false and
    /// Update does nothing more.
    /// </summary>
    private int translateIndex;

    /// <summary>The game time at which the current segment began.</summary>
    private float timeStart;

    private bool HasSegment => translateIndex < commandInfo.m_CameraTranslateDuration.Count;

    public override void Start()
    {
        if (IsLocalPlayer)
            StartSegment(0);
    }

    public override void Update()
    {
        if (!enable || !IsLocalPlayer || !HasSegment)
            return;
        // The HasSegment test above keeps this index in range. A segment is timed from the frame
        // that starts it, not from when it was due: with two lengths of 1 second and a frame at
        // 1.1 seconds, the second lasts until after 2.1.
        if (Time.Now - timeStart > ToSeconds(commandInfo.m_CameraTranslateDuration[translateIndex]))
            StartSegment(translateIndex + 1);
    }

    public override void End()
    {
        if (!IsLocalPlayer)
            return;
        Action<bool, float> release = ActionProcess.PREVIEWMODE
            ? ReleasePreviewCamera
            : actionProcess.CameraTranslateOver;
        release(commandInfo.m_CameraTranslateNeedRecover, ToSeconds(commandInfo.m_CameraTranslateRecover));
    }

    public override void Reset()
    {
        translateIndex = 0;
        timeStart = 0f;
        base.Reset();
    }

    public override void StoreProcess() => Pools.processCameraTranslatePool.Recycle(this);

    private void StartSegment(int index)
    {
        translateIndex = index;
        timeStart = Time.Now;
        // The index and time are stored before this test, so a step past the last segment is
        // remembered although no move is sent. An empty list ends here too, at index 0.
        if (!HasSegment)
            return;
        // Both receivers must fit this delegate, so a new parameter has to be added to the
        // delegate, to MovePreviewCamera and to CameraTranslate together.
        ActionProcess.OnCameraTranslateDelegate move = ActionProcess.PREVIEWMODE
            ? MovePreviewCamera
            : actionProcess.CameraTranslate;
        // BaseYaw is read once, as the segment starts, so a later turn of the character does not
        // change the angle already sent.
        move(
            commandInfo.GetCameraTranslateDistance(index),
            commandInfo.GetCameraTranslateCanRotateX(index),
            commandInfo.GetCameraTranslateAngleX(index)
                + BaseYaw((CameraTranslateTypeE)commandInfo.GetCameraTranslateType(index)),
            commandInfo.GetCameraTranslateCanRotateY(index),
            commandInfo.GetCameraTranslateAngleY(index),
            commandInfo.GetCameraTranslateFov(index),
            ToSeconds(commandInfo.GetCameraTranslateCastTime(index)),
            commandInfo.m_CameraTanslateLockX,
            commandInfo.m_CameraTranslateLockY,
            commandInfo.m_CameraTranslateLockDistance,
            commandInfo.GetCameraTranslateDistanceType(index)
        );
    }

    private static void MovePreviewCamera(
        float distance,
        bool canRotateX,
        float angleX,
        bool canRotateY,
        float angleY,
        float fov,
        float castTime,
        bool unlockX,
        bool unlockY,
        bool unlockDistance,
        int distanceType
    )
    {
        // Without a preview camera the move is dropped, but the segments keep their timing.
        if (CameraRotatPreview.Instance == null)
            return;
        CameraRotatPreview.Instance.StartSkillControl(
            distance,
            canRotateX,
            angleX,
            canRotateY,
            angleY,
            fov,
            castTime,
            unlockX,
            unlockY,
            unlockDistance,
            (CameraTranslateDisntanceTypeE)distanceType
        );
    }

    private static void ReleasePreviewCamera(bool needRecover, float recoverTime)
    {
        if (CameraRotatPreview.Instance != null)
            CameraRotatPreview.Instance.StopSkillControl(needRecover, recoverTime);
    }

    /// <summary>The yaw that a segment's angle is relative to, from -180 to 180 degrees.</summary>
    private float BaseYaw(CameraTranslateTypeE type)
    {
        // Any other type, like a missing camera, leaves this null, so the base is 0 and the
        // segment's angle is used as it is.
        Component? reference = type switch
        {
            CameraTranslateTypeE.BaseOnRole => actionProcess,
            CameraTranslateTypeE.BaseOnCamera => actionProcess.Camera,
            _ => null,
        };
        // DeltaAngle turns a yaw of 350 into -10, so a segment angle of 30 becomes 20 and not 380.
        return reference != null ? Maths.DeltaAngle(0f, reference.Node.EulerAngles.Y) : 0f;
    }
}
