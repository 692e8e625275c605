/// <summary>
/// The hook points and attack colliders that a model's template lists. The client itself reads none of them.
/// </summary>
public class ModelConfig : ScriptComponent
{
    public SceneNode?[] effectHooks = [];
    public Collider?[] leftArmColliders = [];
    public Collider?[] rightArmColliders = [];
    public Collider?[] leftLegColliders = [];
    public Collider?[] rightLegColliders = [];
    public Collider?[] weaponColliders = [];
    public Collider?[] group1Colliders = [];
    public Collider?[] group2Colliders = [];
    public Collider?[] group3Colliders = [];
}
