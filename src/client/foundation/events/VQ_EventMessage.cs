using System.Runtime.CompilerServices;

namespace VQEngine.Engine.Event.System;

/// <summary>
/// A pooled, named message. Get one from <see cref="NewEventMessage"/>, fill it and fire it; it then returns to the
/// pool.
/// </summary>
public class VQ_EventMessage : IMessage, IResetable
{
    [PerProcess]
    private static readonly VQ_ObjectPool<VQ_EventMessage> S_EventMessagePool = new();

    private string _Name = null!;
    private string _Type = null!;
    private object? _Boby;

    public VQ_EventMessage() { }

    public VQ_EventMessage(VQ_EvnetTypeE name, object? body = null, string type = null!)
        : this(name.ToString(), body, type) { }

    public VQ_EventMessage(string name, object? body = null, string type = null!) => SetData(name, body, type);

    public virtual string Name => _Name;
    public virtual object? Body
    {
        get => _Boby;
        set => _Boby = value;
    }
    public virtual string Type
    {
        get => _Type;
        set => _Type = value;
    }

    public static VQ_EventMessage NewEventMessage() => S_EventMessagePool.NewThreadSafe();

    public static void RecycleEventMessage(VQ_EventMessage? message)
    {
        if (message is not null)
            S_EventMessagePool.RecycleThreadSafe(message);
    }

    public void SetData(VQ_EvnetTypeE name) => _Name = name.ToString();

    public void SetData(VQ_EvnetTypeE name, object? body, string type) => SetData(name.ToString(), body, type);

    public void SetData(string name, object? body, string type)
    {
        _Name = name;
        _Boby = body;
        _Type = type;
    }

    /// <summary>Fills the message and hands it to its handler at once.</summary>
    public void SetDataAutoFire(VQ_EvnetTypeE name)
    {
        SetData(name);
        VQ_EventSystem.GetInstance().Handle(this);
    }

    public void SetDataAutoFire(VQ_EvnetTypeE name, object? body, string type) =>
        SetDataAutoFire(name.ToString(), body, type);

    public void SetDataAutoFire(string name, object? body, string type)
    {
        SetData(name, body, type);
        VQ_EventSystem.GetInstance().Handle(this);
    }

    public virtual void New() { }

    public virtual void Reset() => SetData("", null, "");

    public override string ToString()
    {
        // A script can make a message its own body. That must throw rather than overflow the stack and end the process.
        RuntimeHelpers.EnsureSufficientExecutionStack();
        return $"Notification Name: {_Name}\nBody:{_Boby ?? "null"}\nType:{_Type ?? "null"}";
    }
}
