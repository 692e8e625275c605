/// <summary>
/// Keeps how the grass is bent in a small texture that follows the activity, one texel to a metre. Each frame draws the
/// last frame's texture, faded, into a second one, and adds the target and the areas of the
/// <see cref="GrassInteraction"/>.
/// </summary>
public partial class GrassInteractionApply : ScriptComponent
{
    public const int RT_Size = 48;
    public const float UnitDistance = 1f;
    /// <summary>
    /// The placing code counts RT_Size as texels and as metres alike, so UnitDistance has to stay
    /// 1.
    /// </summary>
    public const float PosToUVScale = 1f / (RT_Size * UnitDistance);
    private const int CarryOverPass = 0;
    private const int AreaPass = 1;

    private static readonly int BorderFadeMul = Shader.PropertyToId("_BorderFadeMul");
    private static readonly int Offsets = Shader.PropertyToId("_Offsets");
    private static readonly int Params = Shader.PropertyToId("_Params");
    private static readonly int MainTex = Shader.PropertyToId("_MainTex");
    private static readonly int OffsetRadius = Shader.PropertyToId("_OffsetRadius");
    private static readonly int DisAmplitude = Shader.PropertyToId("_DisAmplitude");
    private static readonly int AngleAtten = Shader.PropertyToId("_AngleAtten");
    private static readonly int ObstacleTex = Shader.PropertyToId("_GrassGlobalObstacleTex");
    private static readonly int ObstacleTexUVParams = Shader.PropertyToId("_GrassGlobalObstacleTexUVParams");
    private static readonly int ObstacleOffset = Shader.PropertyToId("_GrassGlobalObstacleOffset");

    private struct RTData
    {
        public RenderTexture? rt;

        /// <summary>The world position of the texture's corner when it was written.</summary>
        public Vector2Int lastBasePos;
        public bool rtValid;

        public void Init(int index)
        {
            rt = new(RT_Size, RT_Size, depthBits: 0, linear: true) { Name = $"Grass Anim RT{index}" };
            rtValid = false;
        }

        public void Release()
        {
            DestroyNow(rt);
            rt = null;
            rtValid = false;
        }
    }

    /// <summary>Pass 0 carries the previous texture over, and pass 1 draws an area.</summary>
    public Shader? m_ShaderGrassAnimRT;

    private SceneMaterial? m_MtrGrassAnimRT;
    private GrassInteraction? m_GrassInteraction;
    private RTData m_RT1;
    private RTData m_RT2;

    /// <summary>True if <see cref="m_RT1"/> is written next.</summary>
    private bool m_IsRT1;

    /// <summary>Where the target was when it last counted as moved.</summary>
    private Vector3 m_LastTargetPos;
    private bool m_LastTargetValid;

    private bool IsReady =>
        m_GrassInteraction != null && m_ShaderGrassAnimRT != null && m_ShaderGrassAnimRT.IsSupported;

    /// <summary>Updates and publishes the texture. Returns false if no grass is bent, or it cannot be drawn.</summary>
    public bool OnBeginFrameRendering(CommandBuffer cmd) => OnRenderImpl(cmd);

    public void ResetGrassObstacle(CommandBuffer cmd)
    {
        m_RT1.rtValid = false;
        m_RT2.rtValid = false;
        ClearGrassObstacleParams(cmd);
    }

    public static void ClearGrassObstacleParams(CommandBuffer cmd)
    {
        cmd.SetGlobalTexture(ObstacleTex, Texture2D.Black);
        cmd.SetGlobalVector(ObstacleTexUVParams, Vector4.Zero);
    }

    protected override void WhenEnabled()
    {
        m_GrassInteraction = FindOne<GrassInteraction>();
        if (!IsReady)
        {
            Enabled = false;
            return;
        }
        // The first frame then only notes the target's position, so a jump made while this was
        // disabled does not count as a move.
        m_LastTargetValid = false;
        m_CurBasePos = default;
        m_RT1.Init(1);
        m_RT2.Init(2);
        GrassInteractionApplyMgr.Instance.AddRender(this);
    }

    protected override void WhenDisabled()
    {
        // Comes before the release: if this was the last renderer, the manager binds black at
        // once, while the textures still exist.
        GrassInteractionApplyMgr.Instance.RemoveRender(this);
        m_RT1.Release();
        m_RT2.Release();
    }

    protected override void WhenDestroyed() => DestroyNow(m_MtrGrassAnimRT);

    /// <summary>
    /// A target that stands still adds no square. Without areas the squares then run out after 2.3
    /// seconds or a little more, and the false result lets the manager try another renderer or bind
    /// black.
    /// </summary>
    private bool OnRenderImpl(CommandBuffer cmd)
    {
        if (!GrassInteraction.s_EnableGrassObstacleAnim || !IsReady)
            return false;
        SceneNode? target = m_GrassInteraction!.m_TargetTrans;
        BackUpPosData? targetSquare = null;
        bool moved = false;
        if (target != null)
        {
            Vector3 position = target.Position;
            targetSquare = BackUpPosData.Around(new(position.X, position.Z), m_GrassInteraction.m_InteractiveRange);
            // The old position is replaced only after a move of more than 5 cm, so slow steps add
            // up: at 2 cm a frame, the third frame counts as moved, with 6 cm.
            moved = m_LastTargetValid && (position - m_LastTargetPos).SqrLength > 0.05f * 0.05f;
            if (moved || !m_LastTargetValid)
                m_LastTargetPos = position;
            if (moved)
                AddBackUpPosData(targetSquare.Value);
        }
        m_LastTargetValid = target != null;

        List<GrassAnimArea> areas = m_GrassInteraction.GrassAnimAreas;
        foreach (GrassAnimArea area in areas)
            AddBackUpPosData(BackUpPosData.Around(area.pos, MathF.Max(area.radius.X, area.radius.Y)));
        // Needs this frame's squares, and has to run before the drawing, since CornerFrom measures
        // from the new corner. A square that was just added loses at most 0.1 of its 2.3 seconds,
        // so it outlasts this call.
        m_CurBasePos = UpdateBackUpPosAndCalculateBasePos(targetSquare);
        if (m_BackUpPos.Count == 0)
            return false;
        UpdateCommandBuf(cmd, moved, areas);
        return true;
    }

    private void UpdateCommandBuf(CommandBuffer cmd, bool moved, List<GrassAnimArea> areas)
    {
        if (m_MtrGrassAnimRT == null)
            m_MtrGrassAnimRT = new(m_ShaderGrassAnimRT!) { Name = "Grass Anim RT", HideFlags = HideFlags.DontSave };
        // The two textures swap roles with each draw, because a pass should not read the texture
        // that it writes.
        RTData source = m_IsRT1 ? m_RT2 : m_RT1;
        // Taken by reference, as RTData is a struct: rtValid and lastBasePos set on a copy would
        // be lost, and the next carry-over would start from black.
        ref RTData destination = ref m_IsRT1 ? ref m_RT1 : ref m_RT2;
        m_IsRT1 = !m_IsRT1;
        destination.rtValid = true;
        destination.lastBasePos = m_CurBasePos;
        RenderTexture written = destination.rt!;

        CarryOver(cmd, source, written, moved);
        foreach (GrassAnimArea area in areas)
            DrawArea(cmd, area, written);

        Vector2 corner = CornerFrom(0f, 0f);
        float wobble = MathF.Sin(6f * Time.SinceSceneLoad);
        written.FilterMode = FilterMode.Bilinear;
        cmd.SetGlobalTexture(ObstacleTex, written);
        // Scale and shift take a world position to the texture: with the corner at x = 100, a
        // blade at x = 124 lands at 124 / 48 - 100 / 48 = 0.5, the middle.
        cmd.SetGlobalVector(ObstacleTexUVParams, new(PosToUVScale, PosToUVScale, -corner.X, -corner.Y));
        cmd.SetGlobalVector(ObstacleOffset, new(wobble, wobble, 0, 0));
    }

    private void CarryOver(CommandBuffer cmd, RTData source, RenderTexture destination, bool moved)
    {
        // Corners lie on whole metres, so the shift is a whole number of texels and point sampling
        // copies them without blur: a corner that moves 3 m shifts by 3 / 48.
        source.rt!.FilterMode = FilterMode.Point;
        Texture previous = source.rtValid ? source.rt : Texture2D.Black;
        Vector2 shift = source.rtValid ? CornerFrom(source.lastBasePos.X, source.lastBasePos.Y) : Vector2.Zero;
        Vector2 fromTarget = CornerFrom(m_LastTargetPos.X, m_LastTargetPos.Z);
        // At 0.02 seconds a frame this is -0.01, which takes a bend of 1 down to 0 in 2 seconds,
        // before its square runs out.
        float fade = -GrassInteraction.ObstacleAmplitudeFadeOutSpeed * Time.Delta;
        float rise = GrassInteraction.ObstacleAnimSpeed * Time.Delta;
        // A line over the distance in texture coordinates, from 1 at the target to 0 at the range:
        // for 2 m the slope is -24, and 1 - 24 * 2 / 48 = 0. The range is a divisor, so it must
        // not be 0.
        Vector2 push = moved ? new(-RT_Size / m_GrassInteraction!.m_InteractiveRange, 1f) : Vector2.Zero;

        cmd.SetGlobalFloat(BorderFadeMul, RT_Size / (RT_Size - 1f));
        cmd.SetGlobalVector(Offsets, new(shift.X, shift.Y, fromTarget.X, fromTarget.Y));
        cmd.SetGlobalVector(Params, new(fade, rise, push.X, push.Y));
        cmd.SetGlobalTexture(MainTex, previous);
        cmd.Blit(previous, destination, m_MtrGrassAnimRT, CarryOverPass);
    }

    private void DrawArea(CommandBuffer cmd, GrassAnimArea area, RenderTexture destination)
    {
        Vector2 offset = CornerFrom(area.pos.X, area.pos.Y);
        Vector2 radius = area.radius * PosToUVScale;
        var (sin, cos) = MathF.SinCos(area.dirRadian);
        // The strength is a ramp over the cosine of the angle from the front.
        float inner = MathF.Cos(area.fadeAngles.X * Maths.DegToRad);
        float outer = MathF.Cos(area.fadeAngles.Y * Maths.DegToRad);
        // Slope and shift give 1 at the inner angle and 0 at the outer one: for 60 and 120 degrees
        // the cosines are 0.5 and -0.5, so the ramp is the cosine + 0.5. The floor of 0.1 keeps
        // equal angles from dividing by zero and limits the slope to 10.
        float slope = 1f / MathF.Max(inner - outer, 0.1f);
        Vector2 ramp = area.fadeAngles.Y < 180f ? new(slope, -outer * slope) : new(0f, 1f);

        // These values are recorded in the command buffer, so each area's hold for its own blit;
        // set on the shared material, the last area's would apply to all.
        cmd.SetGlobalVector(OffsetRadius, new(offset.X, offset.Y, radius.X, radius.Y));
        cmd.SetGlobalFloat(DisAmplitude, area.amplitude);
        // The angle dirRadian is that of the target's right, and a quarter turn makes it the
        // front: 0 gives (0, 1), towards positive z.
        cmd.SetGlobalVector(AngleAtten, new(-sin, cos, ramp.X, ramp.Y));
        cmd.Blit(default, destination, m_MtrGrassAnimRT, AreaPass);
    }

    /// <summary>Returns the way from a world position to the texture's corner, in texture coordinates.</summary>
    private Vector2 CornerFrom(float x, float z) => new Vector2(m_CurBasePos.X - x, m_CurBasePos.Y - z) * PosToUVScale;
}
