namespace AreaTrigger;

public enum EActionType
{
    None,
    Demo,
}

/// <summary>What an area trigger does when its target enters and leaves.</summary>
public class ActionBase : DataAsset
{
    public EActionType m_Type;

    public virtual void DoInAction() { }

    public virtual void DoOutAction() { }
}
