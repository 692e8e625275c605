namespace AppFrame;

/// <summary>The base class of the application frame's components.</summary>
public abstract class FrameComponent : ScriptComponent;

/// <summary>A component that <see cref="ApplicationFrame"/> knows by name.</summary>
public abstract class Manager : FrameComponent;

public class ResourceManager : Manager;

public class ObjectPoolManager : Manager;
