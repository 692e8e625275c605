namespace Stage;

/// <summary>
/// The phone's Java side. Calls run at once on the calling thread; a missing class or method, or arguments of the wrong
/// types, is an error of that very call. Integers, longs, booleans and texts keep their types.
/// </summary>
public interface IJavaWorld
{
    IJavaClass FindClass(string name);
}
