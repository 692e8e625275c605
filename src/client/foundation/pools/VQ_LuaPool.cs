using LuaRuntime;

namespace VQ.Base;

/// <summary>An object pool whose objects are created, stored and reset by script functions.</summary>
public class VQ_LuaPool<T>(LuaFunction newCallback, LuaFunction resetCallback, LuaTable self)
{
    public virtual T Create() => newCallback.Invoke<LuaTable, T>(self);

    public virtual void Recycle(T t) => resetCallback.Call(self, t);
}
