local Input = Stage.Input

assert(#Input.PadNames == 0 and Input.PadAsMouse)
Input.PadAsMouse = false
assert(not Input.PadAsMouse and Input.GetAxis "Pad Left X" == 0 and Input.GetAxis "Pad 8 Right Trigger" == 0)
assert(not pcall(Input.GetAxis, "Pad 9 Left X"))
assert(not Input.GetKey(Stage.KeyCode.Pad8LeftPaddle2))

assert(Input.MouseAsTouch)
Input.MouseAsTouch = false
assert(not Input.MouseAsTouch)
