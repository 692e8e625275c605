local all = Stage.Screen.Resolutions -- the first is number 0
local largest = all[#all - 1]
assert(largest.x >= Stage.Screen.Width and largest.y >= Stage.Screen.Height, tostring(largest))
