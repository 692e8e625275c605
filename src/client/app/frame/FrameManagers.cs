namespace AppFrame;

/// <summary>What the application frame is made of.</summary>
public abstract class FrameComponent : ScriptComponent;

/// <summary>A component that <see cref="ApplicationFrame"/> knows by name.</summary>
public abstract class Manager : FrameComponent;

public class ResourceManager : Manager;

public class ThreadManager : Manager;

public class ObjectPoolManager : Manager;
