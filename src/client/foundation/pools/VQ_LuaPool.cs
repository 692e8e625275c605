using LuaRuntime;

namespace VQ.Base;

/// <summary>A pool whose scripts make, keep and reset the things themselves.</summary>
public class VQ_LuaPool<T>(LuaFunction newCallback, LuaFunction resetCallback, LuaTable self)
{
    public virtual T Create() => newCallback.Invoke<LuaTable, T>(self);

    public virtual void Recycle(T t) => resetCallback.Call(self, t);
}
