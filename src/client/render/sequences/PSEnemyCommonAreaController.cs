using VQ.Lua;

namespace CustomPSCtrl;

/// <summary>
/// Markers of an effect that show only when it belongs to an enemy. Disabling the controller hides them again.
/// </summary>
public class PSEnemyCommonAreaController : ScriptComponent
{
    public List<SceneNode?> m_EnemyCommonAreas = [];

    public void ShowEnemyCommonArea() => Show(true);

    protected override void WhenDisabled() => Show(false);

    private void Show(bool shown)
    {
        foreach (SceneNode? area in m_EnemyCommonAreas)
            if (area != null)
                area.Owner.SetActiveLua(shown);
    }
}
