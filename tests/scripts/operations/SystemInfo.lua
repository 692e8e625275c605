local Info = Stage.SystemInfo
assert(Info.GraphicsDeviceVersion:match "^%d%.%d", Info.GraphicsDeviceVersion)
assert(Info.SupportsRenderToCubemap) -- Camera.RenderCube
assert(not (Info.SupportsGyroscope or Info.SupportsInstancing or Info.SupportsHdrDisplay))
