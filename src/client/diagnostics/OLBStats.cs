using VQ.Lua;

/// <summary>Times the script functions that run every frame.</summary>
public static class OLBStats
{
    public static void OnUpdateOLB(VQ_ObjectLuaBehaviour component, float executeTime) { }

    public static void OnLateUpdateOLB(VQ_ObjectLuaBehaviour component, float executeTime) { }
}
