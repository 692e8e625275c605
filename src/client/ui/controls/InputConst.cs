/// <summary>Input as plain numbers.</summary>
public static class InputConst
{
    public static void GetInputMouseScrollDelta(out float x, out float y) =>
        (x, y) = (Input.MouseScrollDelta.X, Input.MouseScrollDelta.Y);
}
