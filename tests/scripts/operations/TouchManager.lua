-- GestureTests performs the gestures; here, a script sets what decides them.
local manager = Touching.Gestures.TouchManager.Instance

assert(manager.SecondFingerKey == Stage.KeyCode.LeftAlt)
manager.SecondFingerKey, manager.LongTapFirst, manager.PickUnderBothFingers = Stage.KeyCode.LeftControl, true, true
assert(manager.SecondFingerKey == Stage.KeyCode.LeftControl and manager.LongTapFirst and manager.PickUnderBothFingers)
