namespace Stage;

/// <summary>
/// The phone's Java side. Calls run synchronously on the calling thread, and throw if the class or method is missing or
/// an argument has the wrong type. Integers, longs, booleans and strings keep their types.
/// </summary>
public interface IJavaWorld
{
    IJavaClass FindClass(string name);
}
