namespace Ribbon;

/// <summary>
/// One bone of a swinging chain. A simulated tip trails behind the bone's child, and the bone is turned towards it.
/// Forces are displacements per frame, whatever the frame's duration. A <see cref="SpringManagerExtend"/> steps it.
/// </summary>
public class SpringBoneExtend : ScriptComponent
{
    public SceneNode? child;

    /// <summary>The rest direction to the child, in the bone's own space.</summary>
    public Vector3 boneAxis = new(-1, 0, 0);

    /// <summary>The tip's radius in collisions.</summary>
    public float radius = 0.05f;

    /// <summary>Keeps this bone's own stiffness and drag instead of those from the manager's curves.</summary>
    public bool isUseEachBoneForceSettings;

    /// <summary>The metres by which the tip is pulled in the rest direction.</summary>
    public float stiffnessForce = 0.01f;

    /// <summary>The share of its velocity that the tip loses.</summary>
    public float dragForce = 0.4f;

    /// <summary>A constant push in the bone's rest frame, such as gravity or wind.</summary>
    public Vector3 springForce;

    internal SpringColliderExtend?[] colliders = [];
    internal SpringManagerExtend? _SpringManagerExtend;

    private float _raidus;
    private bool bFirst = true;
    private Vector3 boneAxisNormal;
    private float springLength;

    /// <summary>The rest rotation. It is null until the bone's object has been active.</summary>
    private Quaternion? localRotation;
    private Vector3 currTipPos;
    private Vector3 prevTipPos;

    /// <summary>Measures the bone and restarts the tip at the child, at rest.</summary>
    public void Init()
    {
        if (child == null)
            return;
        boneAxisNormal = boneAxis.Normalized;
        prevTipPos = currTipPos = child.Position;
        springLength = Vector3.Distance(Node.Position, currTipPos);
    }

    /// <summary>Turns the bone back to its rest pose.</summary>
    public void Clear()
    {
        if (localRotation is { } rest)
            Node.LocalRotation = rest;
    }

    /// <param name="delaTimePow2">The squared frame time. It does not scale the forces.</param>
    public void UpdateSpring(float delaTimePow2) => Step(ParentRotation());

    internal Quaternion ParentRotation() => Node.Parent == null ? Quaternion.Identity : Node.Parent.Rotation.Normalized;

    /// <summary>
    /// Moves the tip and turns the bone. World rotations are handed down a chain, because asking a node for its own
    /// walks up the whole skeleton.
    /// </summary>
    internal void Step(Quaternion parentRotation)
    {
        if (localRotation is not { } restLocal || !(springLength > 0f))
            return;
        Quaternion rest = parentRotation * restLocal;
        Vector3 restDirection = rest * boneAxisNormal;
        Vector3 origin = Node.Position;
        Vector3 velocity = (currTipPos - prevTipPos) * (1f - dragForce);
        Vector3 tip = currTipPos + velocity + restDirection * stiffnessForce + rest * springForce;
        tip = Collide(origin, KeepLength(origin, tip));
        if (!float.IsFinite(tip.SqrLength))
        {
            // The character has been at an impossible place. Without a restart the tip would never recover.
            prevTipPos = currTipPos = origin + restDirection * springLength;
            return;
        }
        (prevTipPos, currTipPos) = (currTipPos, tip);
        Quaternion aimed = restLocal * Quaternion.FromToRotation(boneAxisNormal, rest.Inverse * (tip - origin));
        float ratio = _SpringManagerExtend != null ? _SpringManagerExtend.GetDynamicRatio() : 1f;
        Node.LocalRotation = ratio >= 1f ? aimed : Quaternion.Lerp(restLocal, aimed, ratio);
    }

    /// <summary>
    /// For authoring tools, when <see cref="radius"/> is edited: a chain takes the radius of its first bone. The first
    /// call only reports the stored value.
    /// </summary>
    public bool OnRidusChange(float value)
    {
        if (value == _raidus)
            return true;
        _raidus = value;
        if (_SpringManagerExtend == null)
            foreach (SpringManagerExtend manager in GetComponentsInParent<SpringManagerExtend>())
                manager.InitAllBone();
        if (!bFirst && _SpringManagerExtend != null)
            foreach (RibbonBoneData chain in _SpringManagerExtend._ListRibbonBoneData)
                if (chain._ListSpringBones is [var first, ..] && first == this)
                    foreach (SpringBoneExtend bone in chain.Bones)
                        bone.radius = radius;
        bFirst = false;
        return true;
    }

    protected override void WhenCreated() => localRotation = Node.LocalRotation.Normalized;

    protected override void WhenStarted() => Init();

    private Vector3 KeepLength(Vector3 origin, Vector3 tip) => origin + (tip - origin).Normalized * springLength;

    private Vector3 Collide(Vector3 origin, Vector3 tip)
    {
        // The bone's own matrix is not asked for: it would be computed again once the bone has turned.
        Vector3 right = localRotation!.Value * new Vector3(Node.LocalScale.X, 0, 0);
        float scale = (Node.Parent == null ? right : Node.Parent.TransformVector(right)).Length;
        foreach (SpringColliderExtend? collider in colliders)
        {
            if (collider == null)
                continue;
            float reach = (radius + collider._Radius) * scale;
            var (center, spacing) = collider.Row();
            for (int sphere = 0; sphere < collider._Count; sphere++, center += spacing)
                if (Vector3.Distance(tip, center) <= reach)
                    tip = KeepLength(origin, center + (tip - center).Normalized * reach);
        }
        return tip;
    }
}
